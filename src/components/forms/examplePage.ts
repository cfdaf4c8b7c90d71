/** The page on which the workbench shows examples of fields. Popups and modals can open there, as in the app. */
import './paddingBox.ts'
import { pageContainer } from '../frame/pageContainer.ts'

/** Replaces the body's content with an empty page, and returns the element to which fields can be added. */
export function newExamplePage(body: HTMLElement, id = 'pageExample'): HTMLElement {
  body.innerHTML = `
    <div data-role="pageContainer">
      <div id="${id}" data-role="page" data-name="example">
        <div data-role="pageContent"><div data-role="paddingBox" data-topBottomPadded="true"></div></div>
      </div>
    </div>`
  pageContainer(body.firstElementChild, 'init')
  pageContainer(body.firstElementChild, 'activatePage', 'example')
  return body.querySelector<HTMLElement>('[data-role="paddingBox"]')!
}

export const exampleUsers = ['Ada Lindqvist', 'Ann Berg', 'Ann Bergman', 'Bo Nilsen', 'Cleo Anders'].map(fullName => ({
  fullName,
  value: fullName,
  email: `${fullName.toLowerCase().replace(' ', '.')}@example.org`,
}))
