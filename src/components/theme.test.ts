import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const files = readdirSync('src', { recursive: true, encoding: 'utf8' })
const readAll = (extension: string) =>
  files.filter(file => file.endsWith(extension)).map(file => ({ file, text: readFileSync(`src/${file}`, 'utf8') }))

const styleSheets = readAll('.css')
const theme = readFileSync('src/components/theme.css', 'utf8')

const matchesIn = (text: string, pattern: RegExp) => [...text.matchAll(pattern)].map(([, match]) => match!)

test('every CSS variable that a style sheet uses is set somewhere', () => {
  const setInStyles = styleSheets.flatMap(({ text }) => matchesIn(text, /(--[\w-]+):/g))
  const namedInScripts = readAll('.ts').flatMap(({ text }) => matchesIn(text, /(--[\w-]+)/g))
  const setVariables = new Set([...setInStyles, ...namedInScripts])
  const usedVariables = styleSheets.flatMap(({ text }) => matchesIn(text, /var\((--[\w-]+)\)/g))
  expect(usedVariables.filter(name => !setVariables.has(name))).toEqual([])
})

test('every `z-index` is one of the theme’s layers', () => {
  const layers = new Set(theme.match(/--layer-\w+(?=:)/g))
  const otherValues = styleSheets.flatMap(({ file, text }) =>
    [...text.matchAll(/z-index: *(?:var\((--layer-\w+)\)|[^;]*)/g)]
      .filter(([, layer]) => !layers.has(layer!))
      .map(([declaration]) => `${file}: ${declaration}`),
  )
  expect(otherValues).toEqual([])
})

test.each(['surface', 'ground', 'line', 'selected'])('soft text is legible on the colour "%s"', background => {
  /** Relative luminance, as the Web Content Accessibility Guidelines define it. */
  const luminanceOf = (colour: string) => {
    const [red, green, blue] = theme
      .match(`--${colour}: #(\\w+)`)![1]!
      .match(/../g)!
      .map(channel => parseInt(channel, 16) / 255)
      .map(channel => (channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4))
    return 0.2126 * red! + 0.7152 * green! + 0.0722 * blue!
  }
  expect((luminanceOf(background) + 0.05) / (luminanceOf('text-soft') + 0.05)).toBeGreaterThanOrEqual(4.5)
})
