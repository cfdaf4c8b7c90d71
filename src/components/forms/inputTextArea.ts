/** A text field with several lines. With the option `mentionMenu`, the user can mention other users in the text. */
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
    /** The height in lines: 4 by default. */
    rows: number
    /** The menu for mentioning users. Ignored before framework 2.5. */
    mentionMenu: MentionMenu
  }>

interface TextAreaState {
  /** The users that were selected from the menu, even if their mentions have been deleted from the text since then. */
  selectedUsers: CommentTag[]
}

const { initState, getOrInitState } = componentState<TextAreaState>('inputTextArea')
const textAreaState = (area: HTMLElement) => getOrInitState(area, () => ({ selectedUsers: [] }))

export const inputTextArea = registerComponent(
  'inputTextArea',
  {
    init(area, { rows = Number(area.getAttribute('rows')) || 4, mentionMenu, ...options }: InputTextAreaOptions = {}) {
      setUpField(area, 'inputTextArea', options)
      area.setAttribute('rows', String(rows))
      if (options.value) fieldValue.write(area, options.value)
      if (mentionMenu && framework.atLeast('2.5')) enableMentions(area as HTMLTextAreaElement, mentionMenu)
    },
  },
  {},
  {
    runInit: 'always',
    destroy: false,
    values: {
      value: fieldValue,
      taggedUsers: {
        read: area => extractTaggedUsersFromCommentBody(fieldValue.read(area), textAreaState(area).selectedUsers),
        write(area, users: readonly CommentTag[] | null) {
          // The list is copied, because `enableMentions` adds users to it later.
          textAreaState(area).selectedUsers = [...(users ?? [])]
        },
      },
    },
  },
)

export const newInputTextArea = textFieldFactoryFor<InputTextAreaOptions>(inputTextArea, 'textarea')

/** Attaches the menu to the text field. A menu from an earlier set-up is replaced, but the selected users are kept. */
function enableMentions(area: HTMLTextAreaElement, menu: MentionMenu): void {
  const state = textAreaState(area)
  initState(area, signal => {
    menu.attach(area, signal)
    listen(area, 'mention', ({ detail }) => state.selectedUsers.push(detail.user), { signal })
    return state
  })
}
