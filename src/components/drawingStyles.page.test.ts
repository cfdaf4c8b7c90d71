import { expect, test } from 'vitest'
import { parseDrawingMarkup } from './markup.ts'

const drawingWith = (css: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" id="svgDrawing" viewBox="0 0 9 9">
    <style><![CDATA[${css}]]></style><style media="print">path { fill: lime !important }</style>
    <g id="walls" class="wall,thick"><path class="wall" id="outer"/><path class="wall inner" data-name=", :root)"/></g>
    <g id="rooms"><path class="room" id="hall"/></g></svg>`

function stylesOf(root: ParentNode) {
  return [...root.querySelectorAll('svg, g, path')].map(shape => {
    const { fill, stroke, strokeWidth, opacity } = shape.ownerDocument.defaultView!.getComputedStyle(shape)
    return `${shape.id || shape.getAttribute('class')}: ${fill}, ${stroke}, ${strokeWidth}, ${opacity}`
  })
}

/** Returns the styles of the drawing in a document of its own, where they apply unchanged. */
async function stylesInOwnDocument(markup: string) {
  const frame = document.createElement('iframe')
  frame.src = URL.createObjectURL(new Blob([markup], { type: 'image/svg+xml' }))
  const loaded = new Promise(resolve => frame.addEventListener('load', resolve))
  document.body.append(frame)
  await loaded
  URL.revokeObjectURL(frame.src)
  return stylesOf(frame.contentDocument!)
}

test.each([
  ':root { --wall: red; fill: blue } .wall { stroke: var(--wall) } svg:root > #rooms { opacity: 0.5 }',
  ':root { fill: red } svg { fill: blue } .wall { fill: red } :root path { fill: blue } :not(:root) { opacity: 1 }',
  '#outer, path { stroke: red } .wall { stroke: blue }',
  '.wall\\,thick, [data-name=", :root)"], .x:is(.y, path) { stroke: red }',
  '@supports (fill: red) { .wall { fill: red } } @supports (fill: nothing) { .wall { stroke: red } }',
  '@layer b, a; @layer a { .wall { fill: red } } @layer b { #outer { fill: blue } } .room { fill: red }',
  '@layer { .wall { fill: red } @layer inner { #outer { fill: blue } } }',
  '#walls { fill: red; .inner { fill: blue } > #outer { stroke: red } &:has(path) + g { opacity: 0 } stroke: red }',
  '.wall, #hall { @media all { fill: red; &.inner { stroke: blue } } fill: blue } path.wall { fill: green }',
  '@namespace svg url(http://www.w3.org/2000/svg); svg|path { fill: red }',
])('a drawing with %j looks the same as in a document of its own', async css => {
  const markup = drawingWith(css)
  const originalStyles = await stylesInOwnDocument(markup)
  document.body.replaceChildren(parseDrawingMarkup(markup, '#svgDrawing'))
  expect(stylesOf(document.body)).toEqual(originalStyles)
})

const red = 'color: rgb(255, 0, 0) !important'

test.each([
  `html, body, p, .wall { ${red} }`,
  `[title="a, b"], p { ${red} }`,
  `.a\\, p, :is(.wall, p), :where(p) { ${red} }`,
  `:root, :root body, :scope, &, & p { ${red} }`,
  `body:has(#svgDrawing), p:nth-child(n of p), :not(.wall) { ${red} }`,
  `.wall { body:has(&), html:has(&) p { ${red} } @media all { body:has(&) { ${red} } } }`,
  `body { @media all { ${red} } .wall { fill: red } ${red} }`,
  `@media all { @supports (color: red) { @layer a { @layer b { p { ${red} } } } } }`,
  `@scope (body) { ${red}; :scope, p { ${red} } } .wall { @scope (body) { ${red} } }`,
  `@container (width > 0) { p { ${red} } } @starting-style { p { ${red} } } @layer a\\{p\\{ { p { ${red} } }`,
  '@keyframes turn { from { color: red } } @font-face { font-family: Turn } @property --turn { inherits: false }',
  // Rules that browsers write in another form than they have read.
  `.wall { :is(!& /* ( */), body:has(&), :is(!& /* ) */) { ${red} } }`,
  `.wall { :is(!& /* ) */, body:has(&), p) { ${red} } }`,
  `.wall { .inner { fill: red } --a:hover, body:has(&) { ${red} } }`,
  `.wall { [title="} p { ${red} } a"] { fill: red } --a: "`,
  `.wall { [title="*/} p { ${red} } a"] { fill: red } --a: b /*`,
  // Rules that fetch something.
  '@import "https://evil.test/a"; @import url(https://evil.test/a);',
  '.wall { fill: url(https://evil.test/a) } .room { fill: red; path& { mask: url("//evil.test/a#b") } }',
  ':root { --a: url(https://evil.test/a) } .wall { --b: \\75rl(https://evil.test/a); background: var(--a) }',
  '.wall { .inner { fill: red } background: image-set("https://evil.test/a" 1x) }',
  '.wall { @media all { background: -webkit-image-set("https://evil.test/a" 1x) } }',
])('a drawing with %j changes nothing outside the drawing, and fetches nothing', css => {
  const drawing = parseDrawingMarkup(drawingWith(css), '#svgDrawing')
  document.body.innerHTML = '<p class="wall" title="a, b">Text</p><main></main><p class="room"><b>Text</b></p>'
  document.querySelector('main')!.append(drawing)
  const elementsOutside = [...document.querySelectorAll('*')].filter(element => !element.closest('#svgDrawing'))
  expect(elementsOutside.filter(element => getComputedStyle(element).color === 'rgb(255, 0, 0)')).toEqual([])
  const rules = document.adoptedStyleSheets.flatMap(({ cssRules }) => [...cssRules])
  expect(rules.map(({ cssText }) => cssText).join()).not.toMatch(/evil|@(keyframes|font-face|property|import)/)
})
