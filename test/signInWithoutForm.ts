/** Signs a user of the demo in, for journeys and benchmarks that don't test the sign-in page. */
import type { Page } from 'playwright'
import type { Demo } from '../demo/start.ts'

const vorholdUrlOf = (demo: Demo) => `${demo.vorholdUrl}/vorhold/rest/vorhold/v1`

/** Returns a new token for the requests of this user. */
export async function fetchToken(demo: Demo, email: string): Promise<string> {
  const credentials = new URLSearchParams({ vorhold_useremail: email, vorhold_userpassword: 'demo' })
  const response = await fetch(`${vorholdUrlOf(demo)}/authenticate`, { method: 'POST', body: credentials })
  if (!response.ok) throw new Error(`The demo has no user ${email}.`)
  return response.text()
}

/**
 * Stores a token and the server's URL in the page's browser, as on the device of a signed-in user. Returns the URL of
 * the start page for the user's generation, which the caller has to open.
 */
export async function signInWithoutForm(page: Page, demo: Demo, email: string): Promise<string> {
  const vorholdUrl = vorholdUrlOf(demo)
  const tdTokenId = await fetchToken(demo, email)

  // This page doesn't exist, so it runs no scripts. But it shares its storage with the app.
  await page.goto(`${demo.appUrl}/nothing-here`)
  await page.evaluate(items => Object.assign(localStorage, items), {
    'org.example.appundefined.tokenId': tdTokenId,
    'org.example.appundefined.serverConnection': JSON.stringify({ vorholdUrl }),
  })

  const userResponse = await fetch(`${vorholdUrl}/token/user`, { headers: { tdTokenId } })
  const user = await userResponse.json()
  const generation = JSON.parse(user.organisationSystemSettings).applications[0].version
  return `${demo.appUrl}/v${generation}/index.html`
}
