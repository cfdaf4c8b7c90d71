import { expect, onTestFinished, test, vi } from 'vitest'
import type { Bridge } from '../platform/bridge.ts'
import { parseContentMarkup, parseDrawingMarkup, parseFormattedText } from './markup.ts'

const markupOf = (node: Node) => {
  const container = document.createElement('div')
  container.append(node)
  return container.innerHTML
}

test('content markup keeps fields, ids and styles, and loses only what could run', () => {
  const harmless =
    '<form><label for="title">Title</label><input id="title" name="title" type="text" style="width: 5em">' +
    '<button id="save" type="button" data-role="input" class="big">Save</button>' +
    '<a href="https://example.org/" target="_blank">More</a></form>'
  expect(markupOf(parseContentMarkup(harmless))).toBe(harmless)

  const dangerous =
    '<p onclick="steal()">Hello</p><script>steal()</script><img src="x" onerror="steal()">' +
    '<a href="javascript:steal()">there</a><iframe srcdoc="<script>steal()</script>"></iframe>'
  expect(markupOf(parseContentMarkup(dangerous))).toBe('<p>Hello</p><img src="x"><a>there</a>')
})

test('formatted text keeps its formatting and nothing else', () => {
  expect(
    markupOf(parseFormattedText('Area in m<sup>2</sup> <b id="save" style="position: fixed">net</b><input>')),
  ).toBe('Area in m<sup>2</sup> <b>net</b>')
  const label =
    'Lamp<span class="requiredClass">*</span><span class="superscript">2</span><img src="data:image/png;base64,AA">'
  expect(markupOf(parseFormattedText(label))).toBe(label)
  const unwanted =
    '<span class="loadSignal superscript modal">x</span><img src="https://evil.test/a.png"><svg><use href="#a"/></svg>'
  expect(markupOf(parseFormattedText(unwanted))).toBe('<span class="superscript">x</span><img>')
  // A tap on a label with `for` would press the button.
  expect(markupOf(parseFormattedText('<label for="deleteButton">Done</label>'))).toBe('<label>Done</label>')
})

test('a link in formatted text never replaces the app', () => {
  const link = parseFormattedText('<a href="https://example.org/">More</a>').firstChild as HTMLAnchorElement
  expect([link.target, link.rel]).toEqual(['_blank', 'noopener'])
  const openInBrowser = vi.fn()
  window.bridge = { openInBrowser } as Partial<Bridge> as Bridge
  onTestFinished(() => void delete window.bridge)
  document.body.append(link)
  link.click()
  link.addEventListener('click', event => event.preventDefault())
  link.click()
  expect(openInBrowser).toHaveBeenCalledExactlyOnceWith('https://example.org/')
})

test("a drawing keeps its shapes and styles, but can't run scripts, fetch anything or change the rest of the page", () => {
  const harmless =
    '<svg id="svgDrawing" viewBox="0 0 9 9"><defs><symbol id="desk" overflow="visible"><path d="M0 0L1 1"></path></symbol>' +
    '<filter id="shadow"><feDropShadow dx="1" stdDeviation="2"></feDropShadow></filter></defs>' +
    '<rect filter="url(#shadow)"></rect>' +
    '<g class="wall" style="fill: url(&quot;#dots&quot;);"><use xlink:href="#desk" transform="matrix(1,0,0,1,2,2)"></use></g>' +
    '<image href="data:image/png;base64,AAAA"></image></svg>'
  expect(markupOf(parseDrawingMarkup(harmless, '#svgDrawing'))).toBe(harmless)

  const dangerous = `<svg id="svgDrawing" onload="steal()"><script>steal()</script>
    <foreignObject><img src="x" onerror="steal()"></foreignObject><a href="javascript:steal()"><path id="room"/></a>
    <filter id="blur"><feImage href="https://evil.test/g"/></filter><path filter="url(https://evil.test/#h)"/>
    <use href="https://evil.test/#a"/><image href="https://evil.test/b.png"/>
    <path style="mask: url(https://evil.test/c)"/><path fill="\\75rl(https://evil.test/d)"/>
    <style>@import "https://evil.test/e"; .wall, p { stroke: red; body:has(&) { color: red } }
      .sky { background: url(https://evil.test/f) } @media all { path { stroke-width: 3px } }</style></svg>`
  const fragment = parseDrawingMarkup(dangerous, '#svgDrawing')
  expect(fragment.querySelector('#room')).not.toBeNull()
  expect(markupOf(fragment)).not.toMatch(/evil|steal|script|foreign|<a/i)
  const rules = document.adoptedStyleSheets.flatMap(({ cssRules }) => [...cssRules])
  expect(rules.map(({ cssText }) => cssText).join()).not.toMatch(/evil|import/)

  document.body.innerHTML = '<p class="wall">Text</p>'
  document.body.append(parseDrawingMarkup(dangerous, '#svgDrawing'))
  const textStyle = getComputedStyle(document.querySelector('p')!)
  const roomStyle = getComputedStyle(document.getElementById('room')!)
  expect([textStyle.stroke, textStyle.color, roomStyle.strokeWidth]).toEqual(['none', 'rgb(0, 0, 0)', '3px'])
})

test('a drawing loses the ids that other elements have, but not those of the previous drawing', () => {
  document.body.innerHTML = '<main id="page"></main><svg id="svgDrawing"><g id="room"></g></svg>'
  const header = document.createElement('header')
  header.innerHTML = '<b id="title"></b>'
  const drawing = '<svg id="svgDrawing"><g id="page"></g><g id="title"></g><g id="room"></g></svg>'
  expect(markupOf(parseDrawingMarkup(drawing, '#svgDrawing', [document, header]))).toBe(
    '<svg id="svgDrawing"><g></g><g></g><g id="room"></g></svg>',
  )
})
