/** A page for the workbench's examples of fields. Popups and modals can open on it, as in the app. */
import './paddingBox.ts'
import { pageContainer } from '../frame/pageContainer.ts'

/** Creates the page in the body, and returns the container for the fields. */
export function newExamplePage(body: HTMLElement, id = 'pageExample'): HTMLElement {
  body.innerHTML = `
    <div data-role="pageContainer">
      <div id="${id}" data-role="page" data-name="example">
        <div data-role="pageContent"><div data-role="paddingBox" data-topBottomPadded="true"></div></div>
      </div>
    </div>`
  pageContainer(body.firstElementChild)
  pageContainer(body.firstElementChild, 'activatePage', 'example')
  return body.querySelector<HTMLElement>('[data-role="paddingBox"]')!
}

export const exampleUsers = ['Ada Lindqvist', 'Ann Berg', 'Ann Bergman', 'Bo Nilsen', 'Cleo Anders'].map(fullName => ({
  fullName,
  value: fullName,
  email: `${fullName.toLowerCase().replace(' ', '.')}@example.org`,
}))
