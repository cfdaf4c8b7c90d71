/*
 * Runs the person page on its real markup against a fake server, and checks that failed requests
 * can be repeated without losing what has already loaded. The test is one continuous sequence:
 * each response answers a request that an earlier step has caused, so the steps can't be
 * reordered.
 */
import { expect, test } from 'vitest'
import { startFakeServer } from '../../../test/fakeServer.ts'
import '../../components/lists/gridView.ts'
import { loadPageContainer } from '../../components/frame/loadPageContainer.ts'
import '../../location/path/locationPath.ts'
import '../messages/en.ts'
import markup from './pagePerson.html?raw'
import { pagePerson } from './pagePerson.ts'

test('loads failed parts of the page again after a tap, or when the page is opened again', () => {
  const person = { id: 1, firstname: 'Ada', lastname: 'Ek', email: 'ada@x.org?bcc=all@x.org&body=50%#1' }
  const server = startFakeServer()
  document.body.innerHTML = `<div data-role="pageContainer">${markup}</div>`
  loadPageContainer()
  const page = document.getElementById('pagePerson')!
  pagePerson(page)
  const organisationItem = () => document.getElementById('personDetailOrganisationItemSet')!
  const failures = () => document.querySelectorAll('#personGeneralBlock > .loadFailure')
  const tapRetry = () => failures()[0]!.querySelector<HTMLElement>('[data-role=input]')!.click()

  pagePerson(page, 'open', 1)
  server.respond('/person/1', person)
  const emailAddress = document.querySelector('#personDetailEmail a')!.getAttribute('href')
  // The characters ?, &, % and # become %3F, %26, %25 and %23, so "50%#1" ends as "50%25%231",
  // while = and @ stay as they are.
  expect(emailAddress).toBe('mailTo:ada@x.org%3Fbcc=all@x.org%26body=50%25%231')

  server.respond('/person/1/organisation', 500)
  expect(failures()).toHaveLength(1)
  tapRetry()
  server.respond('/person/1/organisation', { id: 7, name: 'Care', code: '12' })
  expect([organisationItem().hidden, failures().length]).toEqual([false, 0])
  server.respond('/organisation/7/ascendant', 500)
  expect(failures()).toHaveLength(1)
  // Opening the same person again repeats the failed request. The person's record isn't answered a
  // second time, yet the first name is still there at the end.
  pagePerson(page, 'open', 1)
  server.respond('/organisation/7/ascendant', [{ id: 1, name: 'Municipality' }])
  expect([organisationItem().textContent, failures().length]).toEqual(['Organisation:Care (12)Municipality', 0])
  expect(document.getElementById('personDetailFirstname')!.textContent).toBe('Firstname:Ada')
})
