/** Shows popups, modals, dialogs and the header's network icons. A typed note is saved when a window opens. */
import '../forms/input.ts'
import '../forms/paddingBox.ts'
import { type EventName, listen } from '../../core/events.ts'
import type { Example } from '../../core/example.ts'
import { newButton } from '../forms/button.ts'
import { newButtonGroup } from '../forms/buttonGroup.ts'
import { newHeader2 } from '../forms/header.ts'
import { newInputSelect } from '../forms/inputSelect.ts'
import { activatePage } from '../frame/activatePage.ts'
import { loadPageContainer } from '../frame/loadPageContainer.ts'
import { networkStatusHeader } from '../frame/networkStatusHeader.ts'
import { dialog } from './dialog.ts'
import { newMessageBox } from './messageBox.ts'
import { modal, newModalInClosestModal } from './modal.ts'
import { newPopup, popup } from './popup.ts'
import markup from './windows.example.html?raw'

/** What to do on a click, by the label of the button. */
type ClickHandlers = Record<string, (event: MouseEvent) => void>

const announcement = '<p>Harbour House is closed on 17 May. Deliveries go to the north entrance.</p>'
const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday']
const loggedEvents: EventName[] = ['closing', 'closed', 'modalClosed', 'modalwindowresize']

export default {
  title: 'Windows over the pages',
  show(body, { print }) {
    body.innerHTML = markup
    const buttonArea = body.querySelector('#openers')!
    for (const name of loggedEvents) listen(body, name, (_event, origin) => print(name, origin.id))
    body.querySelector('#note')!.addEventListener('change', () => print('The note is saved.'))

    function addButtons(title: string, clickHandlers: ClickHandlers, container = buttonArea): HTMLElement[] {
      newHeader2(container, { value: title })
      const group = newButtonGroup(container, { noPadding: true })
      return Object.entries(clickHandlers).map(([label, onClick]) => newButton(group, { label, onClick }))
    }

    function openModal({ currentTarget }: MouseEvent, options = {}): void {
      const element = newModalInClosestModal(currentTarget as Element, { headerLabel: 'Plan of the week', ...options })
      modal(element, 'content', '<div style="padding: 0.75em"></div>')
      const content = modal(element, 'content')!.firstElementChild!
      const dayOptions = weekdays.map((outputValue, value) => ({ value, outputValue }))
      newInputSelect(content, { label: 'Day', selectedValue: 1, options: dayOptions })
      const loadForTwoSeconds = () => {
        modal(element, 'loading', true)
        setTimeout(modal, 2000, element, 'loading', false)
      }
      addButtons('Go on', { 'Open another': openModal, 'Load for two seconds': loadForTwoSeconds }, content)
    }

    function openPopup(type: 'INFO' | 'WARNING' | 'ERROR', headerLabel: string): void {
      const element = newPopup({ type, headerLabel, closeButton: true, height: '40%' })
      popup(element, 'content', announcement)
    }

    function openQuestion(): void {
      const buttons = newButtonGroup(null, { noPadding: true })
      newButton(buttons, { label: 'Ok', onClick: () => print('Ok, and then the popup closes.') })
      newButton(buttons, { label: 'Another page', onClick: () => activatePage('other') })
      const element = newPopup({ headerLabel: 'Only the buttons close this one', actionButtons: buttons })
      popup(element, 'content', `${announcement}<input data-role="input" placeholder="Floor">`)
    }

    function openPopupAndChangePage(): void {
      const element = newPopup({ headerLabel: 'This one stays with its page', closeButton: true })
      popup(element, 'content', '<input data-role="input" placeholder="Is still here when you come back">')
      setTimeout(activatePage, 2000, 'other')
    }

    function setUpDialog(button: HTMLElement): void {
      const answerField = document.createElement('input')
      answerField.setAttribute('data-role', 'input')
      dialog(button, 'init', {
        header: 'What was done?',
        parentElementContainer: buttonArea,
        contentElement: answerField,
        onClosed: () => print('The dialog is closed.'),
      })
    }

    function setNetworkStatus(isOnline: boolean, isSynchronising: boolean): void {
      networkStatusHeader(body, 'setNetworkStatus', isOnline)
      networkStatusHeader(body, 'setSyncStatus', isOnline, isSynchronising, true)
    }

    loadPageContainer(() => {
      addButtons('Popup', {
        Information: () => openPopup('INFO', 'Opening hours'),
        Warning: () => openPopup('WARNING', 'The comment is empty'),
        Error: () => openPopup('ERROR', 'An error occured'),
        Question: openQuestion,
        'Another page in two seconds': openPopupAndChangePage,
      })
      addButtons('Modal', {
        Modal: openModal,
        'Small, without a header': event =>
          openModal(event, { headerLabel: undefined, width: '20em', height: '15em', styleClass: 'dialog' }),
        'Message box': () => newMessageBox(body, { title: 'Area', value: 'The net area is 1,240 m<sup>2</sup>.' }),
      })
      const [dialogButton] = addButtons('Dialog', { 'Finish the errand': () => print('The dialog is open.') })
      setUpDialog(dialogButton!)
      addButtons('Icons in the header', {
        Online: () => setNetworkStatus(true, false),
        Synchronising: () => setNetworkStatus(true, true),
        Offline: () => setNetworkStatus(false, false),
      })
      activatePage('windows')
    })
  },
} satisfies Example
