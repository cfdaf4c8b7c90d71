import type { Page } from 'playwright'
import type { Demo } from '../demo/start.ts'

/**
 * Signs a user of the demo in without the form: the token and the server record are written by hand, as a signed-in
 * device holds them. Answers the start page of their generation.
 */
export async function signInByHand(page: Page, demo: Demo, email: string): Promise<string> {
  const vorholdUrl = `${demo.vorholdUrl}/vorhold/rest/vorhold/v1`
  const body = new URLSearchParams({ vorhold_useremail: email, vorhold_userpassword: 'demo' })
  const answer = await fetch(`${vorholdUrl}/authenticate`, { method: 'POST', body })
  if (!answer.ok) throw new Error(`The demo does not know ${email}.`)
  const tdTokenId = await answer.text()

  // An address of the app without any script.
  await page.goto(`${demo.appUrl}/nothing-here`)
  await page.evaluate(items => Object.assign(localStorage, items), {
    'org.example.appundefined.tokenId': tdTokenId,
    'org.example.appundefined.serverConnection': JSON.stringify({ vorholdUrl }),
  })

  const user = await (await fetch(`${vorholdUrl}/token/user`, { headers: { tdTokenId } })).json()
  const generation = JSON.parse(user.organisationSystemSettings).applications[0].version
  return `${demo.appUrl}/v${generation}/index.html`
}
