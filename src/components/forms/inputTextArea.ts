/** A text field of several lines, in which the user can mention other users. */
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
  /** All users selected from the menu. Some of them may no longer be mentioned: the user can delete a mention again. */
  selectedUsers: CommentTag[]
}

const { startLifetime, startLifetimeOnce } = componentState<TextAreaState>('inputTextArea')
const textAreaState = (area: HTMLElement) => startLifetimeOnce(area, () => ({ selectedUsers: [] }))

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
    setUp: 'always',
    destroy: false,
    values: {
      value: fieldValue,
      taggedUsers: {
        read: area => extractTaggedUsersFromCommentBody(fieldValue.read(area), textAreaState(area).selectedUsers),
        write(area, users: readonly CommentTag[] | null) {
          // Copied, because selected users are added to the list later.
          textAreaState(area).selectedUsers = [...(users ?? [])]
        },
      },
    },
  },
)

export const newInputTextArea = textFieldFactoryFor<InputTextAreaOptions>(inputTextArea, 'textarea')

/** Attaches the menu in place of an earlier one. Users that were selected before are kept. */
function enableMentions(area: HTMLTextAreaElement, menu: MentionMenu): void {
  const state = textAreaState(area)
  startLifetime(area, signal => {
    menu.attach(area, signal)
    listen(area, 'mention', ({ detail }) => state.selectedUsers.push(detail.user), { signal })
    return state
  })
}
