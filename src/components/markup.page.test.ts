import { expect, test } from 'vitest'
import { fromContentMarkup, fromMarkup } from './markup.ts'

const markupOf = (node: Node) => {
  const holder = document.createElement('div')
  holder.append(node)
  return holder.innerHTML
}

test("a window's content keeps its fields, ids and looks, and loses only what runs", () => {
  const kept =
    '<form><label for="title">Title</label><input id="title" name="title" type="text" style="width: 5em">' +
    '<button id="save" type="button" data-role="input" class="big">Save</button>' +
    '<a href="https://example.org/" target="_blank">More</a></form>'
  expect(markupOf(fromContentMarkup(kept))).toBe(kept)

  const running =
    '<p onclick="steal()">Hello</p><script>steal()</script><img src="x" onerror="steal()">' +
    '<a href="javascript:steal()">there</a><iframe srcdoc="<script>steal()</script>"></iframe>'
  expect(markupOf(fromContentMarkup(running))).toBe('<p>Hello</p><img src="x"><a>there</a>')
})

test('a label keeps its formatting alone', () => {
  expect(markupOf(fromMarkup('Area in m<sup>2</sup> <b id="save" style="position: fixed">net</b><input>'))).toBe(
    'Area in m<sup>2</sup> <b>net</b>',
  )
})
