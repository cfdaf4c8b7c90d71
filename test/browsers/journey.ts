/** The main road through the app, in every browser that people have: `npm run browsers`. */
import { inject, onTestFinished, test } from 'vitest'
import { startDemo } from '../../demo/start.ts'
import { startChromium, startFirefox, startWebKit } from './drivers.ts'
import { Person } from './person.ts'

test.each([
  ['Chromium', startChromium],
  ['Firefox', startFirefox],
  ['WebKit', startWebKit],
])('%s leads from the sign-in to a floor, a room, a colleague and an errand', async (browser, start) => {
  const demo = await startDemo({ port: 0, folder: inject('appFolder') })
  onTestFinished(() => demo.close())
  const person = new Person(await start(), browser)

  await person.opens(demo.appUrl)
  await person.types('Email', '2_6@example.org')
  await person.types('Password', 'demo')
  await person.taps('Log in')

  await person.taps('Islands')
  await person.taps('Lyngøya')
  await person.sees('Lyngøya Lighthouse')
  await person.tapsTheMiddleOf('[data-role=locationMap]')
  await person.taps('Floor 2')
  await person.taps('Floor view')
  // The plan stands as soon as it can be turned.
  await person.sees('3D')
  await person.tapsTheMiddleOf('#floorGraphicsOutput canvas')
  await person.taps('Information')
  await person.sees('Corridor')

  await person.taps('Search')
  await person.types('What do you want to find?', 'nils andersen')
  await person.presses('Enter')
  await person.taps('Persons (1)')
  await person.taps('1. Nils Andersen')
  await person.sees('nils.andersen897@example.org')

  // An organisation's own page.
  await person.opens(`${demo.appUrl}/workbench.html?example=errands/errandPage&framework=2.6`)
  await person.taps('Every kind of field')
  await person.types('Number:', '12.75')
  await person.types('Long text:', 'Out')
  await person.presses('Enter', 'x', 'Backspace', 'y')
  await person.entersTime('Day and time:', '2024-03-06T13:30')
  await person.taps('Errands')
  await person.taps('Every kind of field')
  await person.seesIn('Number:', '12.75')
  await person.seesIn('Long text:', 'Out\ny')
  await person.seesIn('Day and time:', '2024-03-06T13:30')
})
