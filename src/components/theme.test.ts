import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

test('every style sheet takes its layers from the theme', () => {
  const sheets = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(file => file.endsWith('.css'))
  const layers = new Set(readFileSync('src/components/theme.css', 'utf8').match(/--layer-\w+(?=:)/g))
  const strangers = sheets.flatMap(sheet =>
    [...readFileSync(`src/${sheet}`, 'utf8').matchAll(/z-index: *(?:var\((--layer-\w+)\)|[^;]*)/g)]
      .filter(([, layer]) => !layers.has(layer!))
      .map(([found]) => `${sheet}: ${found}`),
  )
  expect(strangers).toEqual([])
})
