/** Creates the PDF documents among the organisation's files. */

/** Creates a document with one page, which contains only the title. */
export function createPdf(title: string): Buffer {
  const escapedTitle = title.replace(/[\\()]/g, '\\$&')
  const pageContent = `BT /F1 28 Tf 72 720 Td (${escapedTitle}) Tj ET`
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${pageContent.length} >>\nstream\n${pageContent}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ]
  let file = '%PDF-1.4\n'
  const offsets: number[] = []
  for (const [index, object] of objects.entries()) {
    offsets.push(file.length)
    file += `${index + 1} 0 obj\n${object}\nendobj\n`
  }
  const trailer = createTrailer(offsets, file.length)
  return Buffer.from(file + trailer, 'latin1')
}

/** Returns the end of the file: a table with the positions of all objects, and the position of that table. */
function createTrailer(offsets: number[], tableOffset: number): string {
  const entryCount = offsets.length + 1
  const entries = offsets.map(offset => `${String(offset).padStart(10, '0')} 00000 n `)
  return [
    'xref',
    `0 ${entryCount}`,
    '0000000000 65535 f ',
    ...entries,
    'trailer',
    `<< /Size ${entryCount} /Root 1 0 R >>`,
    'startxref',
    tableOffset,
    '%%EOF\n',
  ].join('\n')
}
