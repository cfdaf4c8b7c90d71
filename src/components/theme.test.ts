import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
const sheets = files.filter(file => file.endsWith('.css'))

test('every value that a style sheet names is set somewhere', () => {
  const scripts = files.filter(file => file.endsWith('.ts')).map(file => readFileSync(`src/${file}`, 'utf8'))
  const styles = sheets.map(sheet => readFileSync(`src/${sheet}`, 'utf8'))
  const set = new Set(
    [...styles.join().matchAll(/(--[\w-]+):/g), ...scripts.join().matchAll(/(--[\w-]+)/g)].map(([, name]) => name),
  )
  const missing = styles.flatMap(style => [...style.matchAll(/var\((--[\w-]+)\)/g)].map(([, name]) => name!))
  expect(missing.filter(name => !set.has(name))).toEqual([])
})

test('every style sheet takes its layers from the theme', () => {
  const layers = new Set(readFileSync('src/components/theme.css', 'utf8').match(/--layer-\w+(?=:)/g))
  const strangers = sheets.flatMap(sheet =>
    [...readFileSync(`src/${sheet}`, 'utf8').matchAll(/z-index: *(?:var\((--layer-\w+)\)|[^;]*)/g)]
      .filter(([, layer]) => !layers.has(layer!))
      .map(([found]) => `${sheet}: ${found}`),
  )
  expect(strangers).toEqual([])
})

test.each(['surface', 'ground', 'line', 'selected'])('soft text is legible on the colour "%s"', ground => {
  const theme = readFileSync('src/components/theme.css', 'utf8')
  const luminance = (name: string) => {
    const [red, green, blue] = theme
      .match(`--${name}: #(\\w+)`)![1]!
      .match(/../g)!
      .map(part => parseInt(part, 16) / 255)
      .map(part => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4))
    return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
  }
  expect((luminance(ground) + 0.05) / (luminance('text-soft') + 0.05)).toBeGreaterThanOrEqual(4.5)
})
