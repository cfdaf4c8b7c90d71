import { expect, test } from 'vitest'
import type { hooks } from '../../src/core/hooks.ts'
import type { messagesAll } from '../../src/core/locale.ts'
import { newPage, shown, signIn } from './browser.ts'

test("an organisation's own page shows a map with one script, in its own look", async () => {
  const page = await newPage()
  const errors: string[] = []
  page.on('pageerror', error => errors.push(String(error)))
  // An address of the package without a page.
  await page.goto('/own-page')
  await page.setContent(`<!doctype html>
    <html data-framework="2.4">
      <head><style>[data-role=gMap] { height: 300px }</style></head>
      <body>
        <script type="module" src="library/map.js"></script>
        <script type="module">
          const map = $.newGMap(document.body)
          $.gMap(map, 'addMarker', { position: { latitude: 59.91, longitude: 10.74 } })
          $.gMap(map, 'fitAllMarkers')
        </script>
      </body>
    </html>`)
  await page.locator('[data-role=gMap] .leaflet-tile-loaded').first().waitFor()
  expect((await page.locator('[data-role=gMap]').boundingBox())!.height).toBe(300)
  expect(errors).toEqual([])
})

test('a script that is added to a start page sets a hook and a text from within `appReady`', async () => {
  const page = await newPage({ reducedMotion: 'no-preference' })
  await page.addInitScript(() => {
    document.addEventListener('appReady', () => {
      const { $ } = window as never as { $: typeof hooks & { messagesAll: typeof messagesAll } }
      $.getPageTransition = (from, to) => {
        document.title = `${from} to ${to}`
        return undefined
      }
      Object.assign($.messagesAll.en.roomvio.defs.navBarButtons, { map: 'Places' })
    })
  })
  await signIn(page, '2_6@example.org')
  await page.locator('#mapNavBarItem').getByText('Places').waitFor()
  await page.locator('#searchNavBarItem').click()
  await shown(page, 'search').waitFor()
  expect(await page.title()).toBe('map to search')
})
