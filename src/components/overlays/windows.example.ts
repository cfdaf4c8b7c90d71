/** Every window over the pages, and the icons in the header. A note typed below the buttons is saved when one opens. */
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

type Openers = Record<string, (event: MouseEvent) => void>

const text = '<p>Harbour House is closed on 17 May. Deliveries go to the north entrance.</p>'
const days = () =>
  ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday'].map((outputValue, value) => ({ value, outputValue }))
const heard: EventName[] = ['closing', 'closed', 'modalClosed', 'modalwindowresize']

export default {
  title: 'Windows over the pages',
  show(body, { print }) {
    body.innerHTML = markup
    for (const name of heard) listen(body, name, (_event, origin) => print(name, origin.id))
    body.querySelector('#note')!.addEventListener('change', () => print('The note is saved.'))

    function addButtons(
      title: string,
      openers: Openers,
      place: Element = body.querySelector('#openers')!,
    ): HTMLElement[] {
      newHeader2(place, { value: title })
      const group = newButtonGroup(place, { noPadding: true })
      return Object.entries(openers).map(([label, onClick]) => newButton(group, { label, onClick }))
    }

    function openModal({ currentTarget }: MouseEvent, options = {}): void {
      const element = newModalInClosestModal(currentTarget as Element, { headerLabel: 'Plan of the week', ...options })
      modal(element, 'content', '<div style="padding: 0.75em"></div>')
      const load = () => {
        modal(element, 'loading', true)
        setTimeout(modal, 2000, element, 'loading', false)
      }
      const place = modal(element, 'content')!.firstElementChild!
      newInputSelect(place, { label: 'Day', selectedValue: 1, options: days() })
      addButtons('Go on', { 'Open another': openModal, 'Load for two seconds': load }, place)
    }

    function openPopup(type: 'INFO' | 'WARNING' | 'ERROR', headerLabel: string): void {
      const element = newPopup({ type, headerLabel, closeButton: true, height: '40%' })
      popup(element, 'content', text)
    }

    function openQuestion(): void {
      const buttons = newButtonGroup(null, { noPadding: true })
      newButton(buttons, { label: 'Ok', onClick: () => print('Ok, and then the popup closes.') })
      newButton(buttons, { label: 'Another page', onClick: () => activatePage('other') })
      const element = newPopup({ headerLabel: 'Only the buttons close this one', actionButtons: buttons })
      popup(element, 'content', `${text}<input data-role="input" placeholder="Floor">`)
    }

    function stay(): void {
      const element = newPopup({ headerLabel: 'This one stays with its page', closeButton: true })
      popup(element, 'content', '<input data-role="input" placeholder="Is still here when you come back">')
      setTimeout(activatePage, 2000, 'other')
    }

    loadPageContainer(() => {
      addButtons('Popup', {
        Information: () => openPopup('INFO', 'Opening hours'),
        Warning: () => openPopup('WARNING', 'The comment is empty'),
        Error: () => openPopup('ERROR', 'An error occured'),
        Question: openQuestion,
        'Another page in two seconds': stay,
      })
      addButtons('Modal', {
        Modal: openModal,
        'Small, without a header': event =>
          openModal(event, { headerLabel: undefined, width: '20em', height: '15em', styleClass: 'dialog' }),
        'Message box': () => newMessageBox(body, { title: 'Area', value: 'The net area is 1,240 m<sup>2</sup>.' }),
      })
      const answer = document.createElement('input')
      answer.setAttribute('data-role', 'input')
      const [opener] = addButtons('Dialog', { 'Finish the errand': () => print('The dialog is open.') })
      dialog(opener, {
        header: 'What was done?',
        parentElementContainer: body.querySelector('#openers'),
        contentElement: answer,
        onClosed: () => print('The dialog is closed.'),
      })
      const tell = (isOnline: boolean, isActive: boolean) => () => {
        networkStatusHeader(body, 'setNetworkStatus', isOnline)
        networkStatusHeader(body, 'setSyncStatus', isOnline, isActive, true)
      }
      addButtons('Icons in the header', {
        Online: tell(true, false),
        Synchronising: tell(true, true),
        Offline: tell(false, false),
      })
      activatePage('windows')
    })
  },
} satisfies Example
