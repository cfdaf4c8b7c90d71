/** Uses the package as organisations do: in pages of their own, and with scripts that they add to the app. */
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, inject, test } from 'vitest'
import { activePage, navBarItem, waitForStart } from './appPages.ts'
import { delayResponses, newPage, recordPageErrors, signIn } from './browser.ts'
import { demo } from './demoServers.ts'

/** Adds a file to the folder of the built app, where organisations put their own pages and scripts. */
const addFile = (name: string, content: string) => writeFile(join(inject('appFolder'), name), content)

test('the package contains the licenses of the fonts and libraries in it', async () => {
  const licenses = await readFile(join(inject('appFolder'), 'licenses.md'), 'utf8')
  for (const owner of ['Nunito Project Authors', 'three.js authors', 'Mapbox', 'Arjun Barrett']) {
    expect(licenses).toContain(owner)
  }
})

test("an organisation's own page needs only one script for a map, and keeps its own styles", async () => {
  const page = await newPage()
  const errors = recordPageErrors(page)
  // The server has no such page, so this one is empty.
  await page.goto('/own-page')
  await page.setContent(`<!doctype html>
    <html data-framework="2.4">
      <head><style>[data-role=gMap] { height: 300px }</style></head>
      <body>
        <p class="shade">Our places</p>
        <script type="module">
          import './library/map.js'
          const map = $.newGMap(document.body)
          $.gMap(map, 'addMarker', { position: { latitude: 59.91, longitude: 10.74 } })
          $.gMap(map, 'fitAllMarkers')
        </script>
      </body>
    </html>`)
  await page.locator('[data-role=gMap] .leaflet-tile-loaded').first().waitFor()
  expect((await page.locator('[data-role=gMap]').boundingBox())!.height).toBe(300)
  expect(await page.locator('.shade').evaluate(text => getComputedStyle(text).opacity)).toBe('1')
  expect(errors).toEqual([])
})

test.each([
  ['overlays', 'forms'],
  ['forms', 'overlays'],
])('popups have their usual height if a page loads %s.js before %s.js', async (first, second) => {
  const page = await newPage()
  await page.goto('/own-page')
  await page.setContent(`<!doctype html>
    <div data-role="pageContainer"><div data-role="page" data-name="form"><div data-role="pageContent"></div></div></div>
    <script type="module">
      import './library/base.js'
      import './library/${first}.js'
      import './library/${second}.js'
      $.loadPageContainer()
      $.activatePage('form')
      $.newPopup({ headerLabel: 'Floors' })
    </script>`)
  const popup = page.locator('[data-role=popup]')
  const { height } = (await popup.locator('.window').boundingBox())!
  expect(height / (await popup.boundingBox())!.height).toBeCloseTo(0.7)
})

/** Adds the files of the example page in the README, which begin with their names: `// places.js`. */
async function addExampleFiles(readme: string): Promise<void> {
  const codeBlocksOfFiles = /^```\w+\n\S+ (places\.\w+).*\n((?:.*\n)*?)^```/gm
  await Promise.all([...readme.matchAll(codeBlocksOfFiles)].map(([, name, content]) => addFile(name!, content!)))
}

test('the example page in the README works under the content security policy in the README', async () => {
  const readme = await readFile('README.md', 'utf8')
  await addExampleFiles(readme)
  const page = await newPage()
  const policyViolations: string[] = []
  page.on('console', message => {
    if (/policy/i.test(message.text())) policyViolations.push(message.text())
  })
  const policy = await (await page.goto('/places.html'))!.headerValue('content-security-policy')
  const { vorholdUrl, dataUrl, centralUrl } = demo
  const readmeWithDemoServers = readme
    .replaceAll('SERVERS', `${centralUrl} ${vorholdUrl} ${dataUrl}`)
    .replaceAll('TILES', dataUrl)
  expect(readmeWithDemoServers).toContain(`Content-Security-Policy: ${policy}\n`)
  await page.locator('#map .leaflet-tile-loaded').first().waitFor()
  expect((await page.locator('#map').boundingBox())!.height).toBe(320)
  expect(policyViolations).toEqual([])

  // With the library, the page's scripts can insert markup, from which event handlers are removed.
  const insertedMarkup = await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<p id="title" onclick="alert()"><input name="location"></p>')
    return document.body.lastElementChild!.outerHTML
  })
  expect(insertedMarkup).toBe('<p id="title"><input name="location"></p>')
})

test("an organisation's own page can send requests as the user who is signed in to the app", async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto('/own-page')
  await page.setContent(`<!doctype html>
    <script type="module">
      import './library/base.js'
      $.getDatasourceUri = (type, onFound) => {
        vorhold.currentUser().done(user => onFound(user.organisationDatasourceUris[type]))
      }
      $.setRequestHeaders = request => {
        request.setRequestHeader('tdAppId', vorhold.settings.applicationId)
        request.setRequestHeader('tdTokenId', vorhold.getCurrentTokenId())
      }
      $.dataManager.dataSources.navigation.primary.get({}, navigation => document.body.append(navigation.name))
    </script>`)
  await page.getByText('By town').waitFor()
})

test('keeps what scripts have set on `$` before the library loads, and lets them await its results', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto('/own-page')
  await page.setContent(`<!doctype html>
    <p>{{$.messages.canteen.dish}} {{msgMobileCommon.months.may}}</p>
    <p>{{msgMobileCommon.months.june}} {{$.settings.canteen.seats}}</p>
    <p id="errand" data-errandid="17"></p>
    <script>
      window.$ = {
        languageCode: 'de',
        messagesAll: { en: { canteen: { dish: 'Soup' } }, de: { canteen: { dish: 'Suppe' } } },
        msgMobileCommonAll: { de: { months: { may: 'Mai' } }, en: { months: { june: 'not used' } } },
        settings: { canteen: { seats: 40 } },
        format: text => text + '!',
        async getDatasourceUri(type, onFound) {
          onFound((await vorhold.currentUser()).organisationDatasourceUris[type])
        },
        setRequestHeaders(request) {
          request.setRequestHeader('tdAppId', vorhold.settings.applicationId)
          request.setRequestHeader('tdTokenId', vorhold.getCurrentTokenId())
        },
      }
      document.addEventListener('appReady', async () => {
        $.loadLocale()
        $.loadReferencedVariables(document.querySelectorAll('body, p'))
        const card = document.getElementById('errand')
        card.textContent = $.format((await $.errandDataUtils.getErrand(card)).id)
      })
    </script>
    <script type="module">
      import './library/base.js'
      import './library/errands.js'
    </script>`)
  await page.getByText('17!').waitFor()
  expect(await page.locator('p').allTextContents()).toEqual(['Suppe Mai', 'June 40', '17!'])
})

test("raises `appReady` once on an organisation's page, after its slowest script has run", async () => {
  await addFile('slow.html', '<!doctype html><script type="module" src="slow.js"></script>')
  await addFile(
    'slow.js',
    `import './library/base.js'
     import './library/scene.js'
     document.addEventListener('appReady', () => document.body.append('Ready. ', 'š' in $.fonts.NUNITO_BOLD.glyphs))`,
  )
  const page = await newPage()
  const releaseSlowScript = await delayResponses(page, /FBXLoader/)
  await page.goto('/slow.html')
  await releaseSlowScript()
  await page.getByText('Ready.').waitFor()
  // This would be longer after a second event, and "false" if the font lacked letters outside English.
  expect(await page.locator('body').textContent()).toBe('Ready. true')
})

test('a script in the start page can change hooks, texts and functions of the app on `appReady`', async () => {
  const startPage = await readFile(join(inject('appFolder'), 'v2_6/index.html'), 'utf8')
  await addFile(
    'v2_6/added.html',
    startPage.replace('</head>', '<script type="module" src="added.js"></script></head>'),
  )
  await addFile(
    'v2_6/added.js',
    `import '../library/forms.js'
     document.addEventListener('appReady', () => {
       $.getPageTransition = (from, to) => void (document.body.dataset.change = from + ' to ' + to)
       $.messagesAll.en.roomvio.defs.navBarButtons.map = 'Places'
       const load = $.app.loadMainPageContainer
       $.app.loadMainPageContainer = user => load({ ...user, userLastname: 'from the canteen' })
     })`,
  )
  const page = await newPage({ reducedMotion: 'no-preference' })
  await signIn(page, '2_6@example.org')
  await page.goto('/v2_6/added.html')
  await navBarItem(page, 'map').getByText('Places').waitFor()
  await navBarItem(page, 'user').getByText('from the canteen').waitFor()
  await navBarItem(page, 'search').click()
  await activePage(page, 'search').waitFor()
  expect(await page.evaluate(() => document.body.dataset['change'])).toBe('map to search')
})

const viewerButtons = ['rotate', 'zoomMore', 'zoomLess', 'delete', 'download']
  .map(name => `<button id="${name}GalleryImageButton">${name}</button>`)
  .join('')

/** The markup that an organisation adds to the app's pages to use the picture viewer there. */
const viewerMarkup = `
    <div data-role="pageHeader" data-name="viewerHeader">
      <div id="galleryImageViewerBackButton" data-role="pageHeaderButton" data-align="left" data-icon="back"></div>
      <div id="galleryImageViewerPageHeaderValue"></div>
    </div>
    <div id="pageGalleryImageViewer" data-role="page" data-name="pageGalleryImageViewer"
        data-header="viewerHeader" data-footer="mainPageFooter">
      <div class="galleryImageViewerPageContent" data-role="pageContent">
        <div id="pageGalleryImageViewerContainer"></div>
        <div id="pageGalleryImageViewerButtonContainer">
          <div id="galleryImageDescription"></div>
          ${viewerButtons}
        </div>
      </div>
    </div>`

test('the picture viewer in the app returns to the page from which a picture was opened', async () => {
  // The page's policy would stop the script that adds the markup.
  const page = await newPage({ bypassCSP: true })
  await page.addInitScript(markup => {
    document.addEventListener('DOMContentLoaded', () => {
      document.getElementById('mainPageContainer')?.insertAdjacentHTML('beforeend', markup)
    })
  }, viewerMarkup)
  await signIn(page, '2_6@example.org')
  await page.evaluate(`import('../library/overlays.js').then(() => {})`)
  await waitForStart(page)
  await page.evaluate('$.selectPerson(1)')
  await activePage(page, 'person').waitFor()
  await page.evaluate('$.openGalleryImageViewer(102, 2, false)')
  await page.locator('#pageGalleryImageViewerContainer img').waitFor()
  await expect.poll(() => page.locator('#galleryImageViewerPageHeaderValue').textContent()).toBe('Fjord.png')
  await page.locator('#galleryImageViewerBackButton').click()
  await activePage(page, 'person').waitFor()
  await page.locator('#personBackButton').click()
  await activePage(page, 'map').waitFor()
})
