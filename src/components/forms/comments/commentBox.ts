/**
 * The comments on an errand or a task: a list of cards, and a field for a new one. All that is written goes to the server
 * at once. Whoever is mentioned sees a mark on what is new to them, and the server learns that they have read it.
 */
import './commentBox.css'
import { getCommentPermissionByUser } from '../../../account/access.ts'
import { type TokenUser, vorhold } from '../../../account/vorhold.ts'
import { dataSources } from '../../../catalogue/dataSources.ts'
import type { Comment } from '../../../catalogue/records.ts'
import { validRecords } from '../../../catalogue/responseContent.ts'
import { callServer, fetchList } from '../../../catalogue/serverCalls.ts'
import { avatarOf } from '../../../core/avatars.ts'
import { registerComponent } from '../../../core/component.ts'
import { componentState } from '../../../core/componentState.ts'
import { allResults } from '../../../core/deferred.ts'
import { refTypes } from '../../../core/enums.ts'
import { listen, raise } from '../../../core/events.ts'
import { formatDateTime } from '../../../core/format/values.ts'
import type { Id } from '../../../core/ids.ts'
import { locale } from '../../../core/locale.ts'
import { retryIfLost, slowServerTime } from '../../../core/lostResponses.ts'
import { highlightTaggedUsersFromCommentBody } from '../../../core/mentions.ts'
import { putRecord } from '../../../core/records.ts'
import { type LoadTracker, trackLoads } from '../../../core/trackLoads.ts'
import { div, emptyElement, factoryFor, newElementWithRole, type Options } from '../../elements.ts'
import { activatePage } from '../../frame/activatePage.ts'
import { newSpinner } from '../../frame/spinner.ts'
import { setLoadFailure } from '../../loadFailure.ts'
import { parseFormattedText } from '../../markup.ts'
import { makePressable } from '../../pressable.ts'
import { doubleTapTime } from '../../secondTap.ts'
import { card, newCard } from '../card.ts'
import { type MentionableUser, type MentionMenu, newMentionMenu } from '../mentionMenu.ts'
import { newCommentField, newControl, readComment, whileChanging, writeComment, writtenIn } from './commentControls.ts'
import { commentForm } from './commentForm.ts'
import { type CommentRights, openComment } from './commentPopup.ts'
import { getDraft, recordKey, setDraft, startSendingDraft } from './drafts.ts'

/** What the comments are on. */
type Commented = Options<{
  /** One of `refTypes`. */
  entityType: number
  entityId: Id
  /** Brought into view; without it, the newest one is. */
  commentId: Id
}>

export type CommentBoxOptions = Commented &
  Options<{
    taggables: readonly MentionableUser[]
    /** Markup. */
    header: string
  }>

declare module '../../../core/records.ts' {
  interface ElementRecords {
    /** On the page "pageErrand": the errand that it is to show. */
    errandId: Id
  }
}

declare module '../../../core/events.ts' {
  interface Events {
    /** A new comment is stored. The box that it was written in may have gone, and another one show the record. */
    commentStored: { record: string }
  }
}

interface CommentBox {
  commented: Commented
  history: HTMLElement
  mentionMenu: MentionMenu | undefined
  /** What the last load has brought. */
  comments?: readonly Comment[]
  loads: LoadTracker
  /** When a comment that was written here was last stored. */
  storedAt?: number
}

const { startLife, stateOf } = componentState<CommentBox>('commentBox')

export const commentBox = registerComponent(
  'commentBox',
  {
    init(box, options: CommentBoxOptions = {}) {
      box.setAttribute('data-role', 'commentBox')
      emptyElement(box)
      startLife(box, life => build(box, options, life))
      commentBox(box, 'load', options)
    },
    load(box, commented: Commented = stateOf(box).commented) {
      const state = stateOf(box)
      const { history, loads } = state
      state.commented = commented
      const isNewest = loads.start()
      const sign = newSpinner()
      emptyElement(history)
      const end = () => sign.remove()
      const fail = () => {
        end()
        if (isNewest()) setLoadFailure(history, () => commentBox(box, 'load'))
      }
      const section = getCommentableEntityResourceUri(commented.entityType)
      if (!section) return
      history.append(sign)
      vorhold.currentUser().done(user => {
        const show = (comments: Comment[]) => {
          if (!isNewest()) return
          end()
          state.comments = comments
          for (const comment of comments) showComment(state, comment, user)
          if (comments.length === 0) tellOfNone(history)
          else scroll(history, commented.commentId)
        }
        if (isNewest()) listOf(commented).done(show, fail).done(end)
      }, fail)
    },
    markAllCommentsAsRead(_box, comments: readonly Comment[]) {
      for (const { id } of comments) document.getElementById(`comment_${id}`)?.classList.remove('unread')
    },
  },
  {},
  { setUp: 'always', destroy: false, lacks: () => (commentForm().hasMentions ? [] : ['markAllCommentsAsRead']) },
)

export const newCommentBox = factoryFor<CommentBoxOptions>(commentBox)

/** The part of the catalogue that holds the comments of a kind of record. */
function getCommentableEntityResourceUri(refType: number | undefined) {
  if (refType === refTypes.OPERATIONSMANAGEMENTTASK) return dataSources.operationsManagementTask.comments
  if (refType === refTypes.ERRAND && commentForm().ofErrands) return dataSources.errand.comments
  console.error(`CommentBox unknown refType in getCommentableEntityResourceUri: ${refType}`)
  return undefined
}

const listOf = ({ entityType, entityId }: Commented) =>
  fetchList(getCommentableEntityResourceUri(entityType)!.get, entityId!, undefined)

function build(box: HTMLElement, options: CommentBoxOptions, life: AbortSignal): CommentBox {
  const { taggables, header } = options
  const { headerLabel, sendCommentLabel } = locale.msgMobileCommon.comments
  const [headerBar, history, actionBar] = ['headerBar', 'commentsHistory', 'actionBar'].map(role =>
    newElementWithRole(role),
  )
  const container = commentForm().listsUsersOnPage ? { container: () => document.getElementById('pageComments') } : {}
  const mentionMenu = taggables && commentForm().hasMentions ? newMentionMenu(taggables, container) : undefined

  headerBar!.append(parseFormattedText((commentForm().hasMentions && header) || headerLabel))
  if (commentForm().hasMentions && options.entityType === refTypes.ERRAND) {
    makePressable(headerBar!)
    headerBar!.addEventListener('click', () => showErrand(stateOf(box).commented.entityId!))
  }
  const field = newCommentField(actionBar!, mentionMenu)
  if (commentForm().hasMentions) {
    field.addEventListener('focus', () => commentBox(box, 'markAllCommentsAsRead', stateOf(box).comments ?? []))
  }
  writeComment(field, getDraft(recordKey(options)) ?? {})
  const keep = () => setDraft(recordKey(stateOf(box).commented), writtenIn(field))
  field.addEventListener('input', keep)
  listen(field, 'mention', keep)
  const showStored = ({ detail }: CustomEvent<{ record: string }>) => {
    if (detail.record === recordKey(stateOf(box).commented)) commentBox(box, 'load')
  }
  listen(document, 'commentStored', showStored, { signal: life })
  const addSendControl = () => newControl(actionBar!, sendCommentLabel, control => send(box, field, control))
  if (!commentForm().hasRights) addSendControl()
  else {
    vorhold.currentUser().done(user => {
      field.readOnly = !rightsOf(user).create
      if (!field.readOnly) addSendControl()
    })
  }

  box.append(headerBar!, history!, actionBar!)
  return { commented: options, history: history!, mentionMenu, loads: trackLoads(life) }
}

function showErrand(errandId: Id): void {
  const page = document.getElementById('pageErrand')
  if (page) putRecord(page, 'errandId', errandId)
  activatePage('pageErrand', errandId)
}

const rightsOf = (user: TokenUser): CommentRights =>
  commentForm().hasRights ? getCommentPermissionByUser(user) : { create: true, update: true, delete: true }

function send(box: HTMLElement, field: HTMLTextAreaElement, control: HTMLElement): void {
  const state = stateOf(box)
  const { commented, comments, storedAt = Number.NEGATIVE_INFINITY } = state
  // The second tap of a double tap may find the field emptied already.
  if (!writtenIn(field).body && performance.now() - storedAt < doubleTapTime) return
  const section = getCommentableEntityResourceUri(commented.entityType)
  const written = readComment(field)
  if (!written || !section) return
  const read = () => allResults([vorhold.currentUser(), listOf(commented)])
  const isStored = ([{ userEmail }, now]: [TokenUser, Comment[]]) => {
    const added = now.filter(({ id }) => comments!.every(known => known.id !== id))
    return added.some(({ createdByUsername, body }) => createdByUsername === userEmail && body === written.body)
  }
  const add = () => callServer(section.newDefault.get, commented.entityId!, written)
  // Which ones are new can be seen only where the others are known.
  const comment = comments ? retryIfLost(add, read, isStored, slowServerTime) : add()
  const end = startSendingDraft(recordKey(commented), written)
  whileChanging(comment, control, field).done(
    () => {
      end(true)
      state.storedAt = performance.now()
      writeComment(field, {})
      raise(document, 'commentStored', { record: recordKey(commented) })
    },
    () => end(false),
  )
}

function showComment({ commented, history, mentionMenu }: CommentBox, comment: Comment, user: TokenUser): void {
  const isOwn = comment.createdByUsername === user.userEmail
  const author = comment.createdByFullName ?? ''
  let saved = comment
  const list = () => listOf(commented)
  const onUpdated = (updated: Comment) => {
    saved = updated
    fillCard(element, saved)
  }
  const element = newCard(history, {
    type: isOwn ? 'option' : 'info',
    thumbnail: commentForm().hasMentions ? avatarOf(author) : undefined,
    actionButtonPosition: 'top',
    // The bar that the action stands in comes with a badge, be it blank.
    bottomBadgeText: ' ',
    onActionButtonClick: () =>
      openComment(saved, { rights: rightsOf(user), mentionMenu, list, onUpdated, onDeleted: () => hideCard(element) }),
  })
  element.id = `comment_${comment.id}`
  // It is a picture, which needs a name for screen readers.
  card(element, 'getActionBar')!.querySelector('.icon')!.ariaLabel = locale.msgMobileCommon.comments.updateLabel
  card(element, 'getContentBar')!.append(div('commentator bold', author), div('comment'), div('commentTime'))
  fillCard(element, saved)

  if (!commentForm().hasMentions) {
    if (isOwn) card(element, 'toggleHighlight')
    return
  }
  if (validRecords(comment.commentTags).some(({ email, isRead }) => email === user.userEmail && isRead !== true)) {
    element.classList.add('unread')
    dataSources.comment.readNow(comment.id, user.userEmail)
  }
}

function fillCard(element: HTMLElement, comment: Comment): void {
  const body = commentForm().hasMentions ? highlightTaggedUsersFromCommentBody(comment) : (comment.body ?? '')
  element.querySelector('.comment')!.replaceChildren(parseFormattedText(body))
  element.querySelector('.commentTime')!.textContent = formatDateTime(comment.updated)
}

/** Its place closes slowly, so that the user sees what has gone. */
async function hideCard(element: HTMLElement): Promise<void> {
  const history = element.parentElement
  element.style.height = `${element.offsetHeight}px`
  element.classList.add('leaving')
  await Promise.allSettled(element.getAnimations().map(({ finished }) => finished))
  element.hidden = true
  // The list may have been loaded again by now.
  if (history?.contains(element) && [...history.children].every(other => (other as HTMLElement).hidden)) {
    tellOfNone(history)
  }
}

function tellOfNone(history: HTMLElement): void {
  const text = document.createElement('p')
  text.textContent = locale.msgMobileCommon.comments.noCommentsMessage
  history.append(div('noCommentsMessageBox', text))
}

function scroll(history: HTMLElement, commentId: Id | undefined): void {
  if (commentId == null) history.scrollTo({ top: history.scrollHeight, behavior: 'smooth' })
  else document.getElementById(`comment_${commentId}`)?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}
