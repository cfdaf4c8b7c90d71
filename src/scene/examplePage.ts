/** Creates the page on which the workbench (`workbench.html`) shows examples of scenes: a toolbar above the scene. */

import './examplePage.css'

export interface SceneExamplePage {
  toolbar: HTMLElement
  /** The element that the scene fills. */
  container: HTMLElement
  addButton(label: string, onClick: () => void): void
}

export function createSceneExamplePage(body: HTMLElement): SceneExamplePage {
  const page = document.createElement('div')
  page.className = 'sceneExample'
  const toolbar = document.createElement('form')
  const container = document.createElement('div')
  page.append(toolbar, container)
  body.append(page)
  return {
    toolbar,
    container,
    addButton(label, onClick) {
      const button = document.createElement('button')
      button.type = 'button'
      button.append(label)
      button.addEventListener('click', onClick)
      toolbar.append(button)
    },
  }
}
