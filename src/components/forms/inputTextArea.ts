/** A text of several lines, in which other users can be mentioned. */
import { registerComponent } from '../../core/component.ts'
import { componentState } from '../../core/componentState.ts'
import { listen } from '../../core/events.ts'
import { framework } from '../../core/framework.ts'
import { type CommentTag, extractTaggedUsersFromCommentBody } from '../../core/mentions.ts'
import type { Options } from '../elements.ts'
import { type FieldOptions, setUpField, textFieldFactoryFor } from './field.ts'
import { fieldValue } from './inputText.ts'
import type { MentionMenu } from './mentionMenu.ts'

export type InputTextAreaOptions = FieldOptions &
  Options<{
    value: string
    /** The lines in sight: 4 without it. */
    rows: number
    /** Since framework 2.5. */
    mentionMenu: MentionMenu
  }>

/** Who was chosen from the menu. A mention can be deleted from the text again, so only those whom it names count. */
interface Chosen {
  users: CommentTag[]
}

const { startLife, startLifeOnce } = componentState<Chosen>('inputTextArea')
const chosenIn = (area: HTMLElement) => startLifeOnce(area, () => ({ users: [] }))

export const inputTextArea = registerComponent(
  'inputTextArea',
  {
    init(area, { rows = Number(area.getAttribute('rows')) || 4, mentionMenu, ...options }: InputTextAreaOptions = {}) {
      setUpField(area, 'inputTextArea', options)
      area.setAttribute('rows', String(rows))
      if (options.value) fieldValue.write(area, options.value)
      if (mentionMenu && framework.atLeast('2.5')) takeMentions(area as HTMLTextAreaElement, mentionMenu)
    },
  },
  {},
  {
    setUp: 'always',
    destroy: false,
    values: {
      value: fieldValue,
      taggedUsers: {
        read: area => extractTaggedUsersFromCommentBody(fieldValue.read(area), chosenIn(area).users),
        /** Copied: the list is the caller's, and the menu adds to ours. */
        write(area, users: readonly CommentTag[] | null) {
          chosenIn(area).users = [...(users ?? [])]
        },
      },
    },
  },
)

export const newInputTextArea = textFieldFactoryFor<InputTextAreaOptions>(inputTextArea, 'textarea')

function takeMentions(area: HTMLTextAreaElement, menu: MentionMenu): void {
  const chosen = chosenIn(area)
  startLife(area, life => {
    menu.attach(area, life)
    listen(area, 'mention', ({ detail }) => chosen.users.push(detail.user), { signal: life })
    return chosen
  })
}
