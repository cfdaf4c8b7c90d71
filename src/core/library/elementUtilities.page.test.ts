/*
 * Exercises double clicks, SVG classes and coordinates, the URL's fragment and avatars on real DOM
 * objects. The tests share one document, so their elements are removed after each test, while the
 * fragment test puts the URL back itself.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { avatarFromName, stringToColor } from '../avatars.ts'
import { getHashParameters, removeHash } from '../browser.ts'
import {
  addClickListeners,
  addSVGClass,
  getTransformToElement,
  hasSVGClass,
  removeSVGClass,
} from './elementUtilities.ts'

afterEach(() => {
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

const byId = (id: string) => document.getElementById(id)!

// With the limit of 300 ms, the clicks come at 0, 200, 400 and 800 ms. The second ends the first
// pair, so the third starts afresh: its timer fires at 700 and the last one's at 1100, which gives
// two single clicks.
test('two quick clicks are a double click, and two slow ones are two clicks', () => {
  vi.useFakeTimers()
  const calls: string[] = []
  const button = document.createElement('button')
  addClickListeners(
    button,
    function () {
      calls.push(this === button ? 'click' : 'wrong `this`')
    },
    event => calls.push(`double ${event.type}`),
  )
  const clickAfter = (time: number) => {
    vi.advanceTimersByTime(time)
    button.click()
  }
  clickAfter(0)
  clickAfter(200)
  clickAfter(200)
  clickAfter(400)
  vi.advanceTimersByTime(400)
  expect(calls).toEqual(['double click', 'click', 'click'])
  vi.useRealTimers()
})

test('handles the classes of SVG elements, and converts coordinates between them', () => {
  document.body.innerHTML =
    '<svg><g id="outer" class="ws" transform="translate(10 20)"><g id="inner" transform="scale(2)"><path d="M0 0h1"/></g></g></svg>'
  const [outer, inner] = [byId('outer'), byId('inner')] as unknown as SVGGElement[]
  addSVGClass([outer!, inner!], 'selected')
  expect([outer!.getAttribute('class'), inner!.getAttribute('class')]).toEqual(['ws selected', 'selected'])
  // The two spaces matter: splitting at a single space would give an empty class name, for which
  // `classList.add` throws.
  addSVGClass(inner, 'wide  marked')
  expect(inner!.getAttribute('class')).toBe('selected wide marked')
  removeSVGClass([outer!, inner!], 'selected marked')
  expect(inner!.getAttribute('class')).toBe('wide')
  expect([hasSVGClass(outer, 'selected'), hasSVGClass(null, 'selected')]).toEqual([false, false])
  // Only the scale of `inner` counts, so (3, 4) becomes (6, 8). The translation of `outer` applies
  // to both elements and cancels out.
  const point = new DOMPoint(3, 4).matrixTransform(getTransformToElement(inner!, outer!))
  expect([Math.round(point.x), Math.round(point.y)]).toEqual([6, 8])
})

test('reads the fragment of the URL without decoding it, and removes it', () => {
  // A value ends at the next "=", so "ab==" is read as "ab". A name without "=" gets undefined,
  // and not an empty string.
  expect(getHashParameters('x.html#a=1&b=&c&t=ab==')).toEqual({ a: '1', b: '', c: undefined, t: 'ab' })
  expect(getHashParameters('x.html')).toEqual({})
  const before = location.href
  location.hash = 'a=1'
  expect(getHashParameters()).toEqual({ a: '1' })
  removeHash()
  expect(location.href).toBe(before)
})

test('an avatar has the colour that belongs to the name', async () => {
  expect([stringToColor('abc'), stringToColor('')]).toEqual(['#627801', '#000000'])
  const picture = new Image()
  picture.src = avatarFromName('anna maria berg')
  await picture.decode()
  expect([picture.width, picture.height]).toEqual([40, 40])
  const canvas = document.createElement('canvas').getContext('2d')!
  canvas.drawImage(picture, 0, 0)
  const colourAt = (x: number, y: number) => [...canvas.getImageData(x, y, 1, 1).data]
  const colour = stringToColor('anna maria berg')
  expect(colourAt(0, 0)[3]).toBe(0)
  // The corner is transparent, but the top centre has the name's colour. The slices skip the "#",
  // and 255 is full opacity.
  expect(colourAt(20, 3)).toEqual([1, 3, 5].map(at => Number.parseInt(colour.slice(at, at + 2), 16)).concat(255))
})
