import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, inject, test } from 'vitest'
import { breadcrumb, demo, holdAnswers, newPage, shown, signIn } from './browser.ts'

/** Puts a file beside the package's own. */
const putFile = (name: string, content: string) => writeFile(join(inject('appFolder'), name), content)

test('the package holds the licenses of what is in it', async () => {
  const licenses = await readFile(join(inject('appFolder'), 'licenses.md'), 'utf8')
  for (const owner of ['Nunito Project Authors', 'three.js authors', 'Mapbox', 'Arjun Barrett']) {
    expect(licenses).toContain(owner)
  }
})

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

test('the example of the README runs as it stands, under the policy that the README tells', async () => {
  const readme = await readFile('README.md', 'utf8')
  const examples = readme.matchAll(/^```\w+\n\S+ (places\.\w+).*\n((?:.*\n)*?)^```/gm)
  await Promise.all([...examples].map(([, name, content]) => putFile(name!, content!)))

  const page = await newPage()
  const refused: string[] = []
  page.on('console', message => void (/policy/i.test(message.text()) && refused.push(message.text())))
  const policy = await (await page.goto('/places.html'))!.headerValue('content-security-policy')
  const { vorholdUrl, dataUrl, centralUrl } = demo
  const servers = `${centralUrl} ${vorholdUrl} ${dataUrl}`
  expect(readme.replaceAll('SERVERS', servers).replaceAll('TILES', dataUrl)).toContain(
    `Content-Security-Policy: ${policy}\n`,
  )
  await page.locator('#map .leaflet-tile-loaded').first().waitFor()
  expect((await page.locator('#map').boundingBox())!.height).toBe(320)
  expect(refused).toEqual([])

  const written = await page.evaluate(() => {
    document.body.insertAdjacentHTML('beforeend', '<p id="title" onclick="alert()"><input name="location"></p>')
    return document.body.lastElementChild!.outerHTML
  })
  expect(written).toBe('<p id="title"><input name="location"></p>')
})

test('it asks the servers as the user who is signed in to the app', async () => {
  const page = await newPage()
  await signIn(page, '2_6@example.org')
  await page.goto('/own-page')
  await page.setContent(`<!doctype html>
    <script type="module">
      import './library/base.js'
      $.getDatasourceUri = (type, answer) => vorhold.currentUser().done(user => answer(user.organisationDatasourceUris[type]))
      $.setRequestHeaders = request => {
        request.setRequestHeader('tdAppId', vorhold.settings.applicationId)
        request.setRequestHeader('tdTokenId', vorhold.getCurrentTokenId())
      }
      $.dataManager.dataSources.navigation.primary.get({}, navigation => document.body.append(navigation.name))
    </script>`)
  await page.getByText('By town').waitFor()
})

test('what a plain script has registered before ours stays, and it awaits our answers', async () => {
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
        msgMobileCommonAll: { de: { months: { may: 'Mai' } }, en: { months: { june: 'not ours' } } },
        settings: { canteen: { seats: 40 } },
        format: text => text + '!',
        async getDatasourceUri(type, answer) {
          answer((await vorhold.currentUser()).organisationDatasourceUris[type])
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

test("an organisation's own page hears `appReady` once, when its slowest script has run, and has every letter", async () => {
  await putFile('hears.html', '<!doctype html><script type="module" src="hears.js"></script>')
  await putFile(
    'hears.js',
    `import './library/base.js'
     import './library/scene.js'
     document.addEventListener('appReady', () => document.body.append('Ready. ', 'š' in $.fonts.NUNITO_BOLD.glyphs))`,
  )
  const page = await newPage()
  const sendLoader = await holdAnswers(page, /FBXLoader/)
  await page.goto('/hears.html')
  await sendLoader()
  await page.getByText('Ready.').waitFor()
  expect(await page.locator('body').textContent()).toBe('Ready. true')
})

test('a script that is added to a start page sets hooks and a text from within `appReady`', async () => {
  const startPage = await readFile(join(inject('appFolder'), 'v2_6/index.html'), 'utf8')
  await putFile(
    'v2_6/added.html',
    startPage.replace('</head>', '<script type="module" src="added.js"></script></head>'),
  )
  await putFile(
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
  await page.locator('#mapNavBarItem').getByText('Places').waitFor()
  await page.locator('#userNavBarItem').getByText('from the canteen').waitFor()
  await page.locator('#searchNavBarItem').click()
  await shown(page, 'search').waitFor()
  expect(await page.evaluate(() => document.body.dataset['change'])).toBe('map to search')
})

/** What an organisation adds to the app's pages for the picture viewer. */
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
          ${['rotate', 'zoomMore', 'zoomLess', 'delete', 'download'].map(name => `<button id="${name}GalleryImageButton">${name}</button>`).join('')}
        </div>
      </div>
    </div>`

test('in the app, the picture viewer leads back to the page from which it was opened', async () => {
  // The demo's page policy lets no script add markup.
  const page = await newPage({ bypassCSP: true })
  await page.addInitScript(markup => {
    document.addEventListener('DOMContentLoaded', () => {
      document.getElementById('mainPageContainer')?.insertAdjacentHTML('beforeend', markup)
    })
  }, viewerMarkup)
  await signIn(page, '2_6@example.org')
  await page.evaluate(`import('../library/overlays.js').then(() => {})`)
  await breadcrumb(page).first().waitFor()
  await page.evaluate('$.selectPerson(1)')
  await shown(page, 'person').waitFor()
  await page.evaluate('$.openGalleryImageViewer(102, 2, false)')
  await page.locator('#pageGalleryImageViewerContainer img').waitFor()
  await expect.poll(() => page.locator('#galleryImageViewerPageHeaderValue').textContent()).toBe('Fjord.png')
  await page.locator('#galleryImageViewerBackButton').click()
  await shown(page, 'person').waitFor()
  await page.locator('#personBackButton').click()
  await shown(page, 'map').waitFor()
})
