/** `npm run browsers`: uses the app's main functions in the engines of all browsers that its users have. */
import { inject, onTestFinished, test } from 'vitest'
import { startDemo } from '../../demo/start.ts'
import { startChromium } from './chromium.ts'
import { startFirefox } from './firefox.ts'
import { User } from './user.ts'
import { startWebKit } from './webkit.ts'

test.each([
  ['Chromium', startChromium],
  ['Firefox', startFirefox],
  ['WebKit', startWebKit],
])('%s can be used to sign in, find a room and a colleague, and edit an errand', async (browserName, startBrowser) => {
  const demo = await startDemo({ port: 0, folder: inject('appFolder') })
  onTestFinished(() => demo.close())
  const user = new User(await startBrowser(), browserName)

  await user.open(demo.appUrl)
  await user.type('Email', '2_6@example.org')
  await user.type('Password', 'demo')
  await user.tap('Log in')

  await user.tap('Islands')
  await user.tap('Lyngøya')
  await user.waitForText('Lyngøya Lighthouse')
  await user.tapMiddleOf('[data-role=locationMap]')
  await user.tap('Floor 2')
  await user.tap('Floor view')
  // The button for the 3D view appears when the floor is drawn.
  await user.waitForText('3D')
  await user.tapMiddleOf('#floorGraphicsOutput canvas')
  await user.tap('Information')
  await user.waitForText('Corridor')

  await user.tap('Search')
  await user.type('What do you want to find?', 'nils andersen')
  await user.press('Enter')
  await user.tap('Persons (1)')
  await user.tap('1. Nils Andersen')
  await user.waitForText('nils.andersen897@example.org')

  // Errands are on organisations' own pages, which this example of the workbench replaces.
  await user.open(`${demo.appUrl}/workbench.html?example=errands/errandPage&framework=2.6`)
  await user.tap('Every kind of field')
  await user.type('Number:', '12.75')
  await user.type('Long text:', 'Out')
  await user.press('Enter', 'x', 'Backspace', 'y')
  await user.enterTime('Day and time:', '2024-03-06T13:30')
  await user.tap('Errands')
  await user.tap('Every kind of field')
  await user.waitForValue('Number:', '12.75')
  await user.waitForValue('Long text:', 'Out\ny')
  await user.waitForValue('Day and time:', '2024-03-06T13:30')
})
