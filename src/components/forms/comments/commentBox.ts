/**
 * The comments on an errand or a task: a list of cards, and a field for a new comment. Comments that mention the user
 * are marked as unread. As soon as they are shown, they are reported to the server as read.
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
import { commentBehaviour } from './commentBehaviour.ts'
import {
  addButton,
  type CommentContent,
  disableDuringRequest,
  fillCommentField,
  newCommentField,
  readCommentField,
  readCommentOrWarn,
} from './commentControls.ts'
import { type CommentPermissions, openCommentPopup } from './commentPopup.ts'
import { discardSentComment, getDraft, recordKeyOf, restoreDraft, setDraft, startSendingDraft } from './drafts.ts'

/** The errand or task whose comments the box shows. */
type CommentedRecord = Options<{
  /** The type of the record, as one of the numbers in `refTypes`. */
  entityType: number
  entityId: Id
  /** The comment to scroll to: by default, the newest one. */
  commentId: Id
}>

export type CommentBoxOptions = CommentedRecord &
  Options<{
    /** The users who can be mentioned. */
    taggables: readonly MentionableUser[]
    /** The title of the box. It can contain markup. */
    header: string
  }>

declare module '../../../core/records.ts' {
  interface ElementRecords {
    /** The id of the errand that the page "pageErrand" shows. */
    errandId: Id
  }
}

declare module '../../../core/events.ts' {
  interface Events {
    /**
     * Raised on the document when the server has stored a new comment. All boxes that show the record then load their
     * comments again, because the box in which the comment was written may have been replaced in the meantime.
     */
    commentStored: { record: string }
  }
}

interface CommentBoxState {
  record: CommentedRecord
  history: HTMLElement
  mentionMenu: MentionMenu | undefined
  /** The comments of the last successful load. */
  comments?: readonly Comment[]
  loads: LoadTracker
  /** The time at which the last comment from this box was stored, as returned by `performance.now()`. */
  lastStoredAt?: number
}

const { initState, stateOf } = componentState<CommentBoxState>('commentBox')

export const commentBox = registerComponent(
  'commentBox',
  {
    init(box, options: CommentBoxOptions = {}) {
      box.setAttribute('data-role', 'commentBox')
      emptyElement(box)
      initState(box, signal => buildCommentBox(box, options, signal))
      commentBox(box, 'load', options)
    },
    load(box, record: CommentedRecord = stateOf(box).record) {
      stateOf(box).record = record
      loadComments(box)
    },
    markAllCommentsAsRead(_box, comments: readonly Comment[]) {
      for (const { id } of comments) document.getElementById(`comment_${id}`)?.classList.remove('unread')
    },
  },
  {},
  {
    runInit: 'always',
    destroy: false,
    missingMethods: () => (commentBehaviour().marksUnreadComments ? [] : ['markAllCommentsAsRead']),
  },
)

export const newCommentBox = factoryFor<CommentBoxOptions>(commentBox)

/** Returns the catalogue's section for comments on this type of record, or undefined if it can't have comments. */
function findCommentSection(entityType: number | undefined) {
  if (entityType === refTypes.OPERATIONSMANAGEMENTTASK) return dataSources.operationsManagementTask.comments
  if (entityType === refTypes.ERRAND && commentBehaviour().supportsErrands) return dataSources.errand.comments
  console.error(`CommentBox unknown refType in getCommentableEntityResourceUri: ${entityType}`)
  return undefined
}

function findCommentOperations(entityType: number | undefined) {
  const section = findCommentSection(entityType)
  return section && { getComments: section.get, createComment: section.newDefault.get }
}

type CommentOperations = NonNullable<ReturnType<typeof findCommentOperations>>

const fetchComments = ({ entityType, entityId }: CommentedRecord) =>
  fetchList(findCommentOperations(entityType)!.getComments, entityId!, undefined)

function loadComments(box: HTMLElement): void {
  const state = stateOf(box)
  const { record, history } = state
  const load = state.loads.start()
  emptyElement(history)
  if (!findCommentOperations(record.entityType)) return
  const spinner = newSpinner()
  history.append(spinner)

  const onLoaded = (comments: Comment[], user: TokenUser) => {
    spinner.remove()
    if (!load.isOutdated) showComments(state, comments, user)
  }
  const onFailure = () => {
    spinner.remove()
    if (!load.isOutdated) setLoadFailure(history, () => commentBox(box, 'load'))
  }
  const fetchCommentsFor = (user: TokenUser) => {
    if (!load.isOutdated) fetchComments(record).done(comments => onLoaded(comments, user), onFailure)
  }
  vorhold.currentUser().done(fetchCommentsFor, onFailure)
}

function showComments(state: CommentBoxState, comments: Comment[], user: TokenUser): void {
  const { history, record } = state
  state.comments = comments
  for (const comment of comments) addCommentCard(state, comment, user)
  if (comments.length === 0) showNoCommentsMessage(history)
  else scrollToComment(history, record.commentId)
}

function buildCommentBox(box: HTMLElement, options: CommentBoxOptions, signal: AbortSignal): CommentBoxState {
  const mentionMenu = options.taggables && newMentionMenuFor(options.taggables)
  const history = newElementWithRole('commentsHistory')
  const actionBar = newElementWithRole('actionBar')
  const field = newCommentField(actionBar, mentionMenu)
  if (commentBehaviour().marksUnreadComments) {
    field.addEventListener('focus', () => commentBox(box, 'markAllCommentsAsRead', stateOf(box).comments ?? []))
  }
  fillCommentField(field, getDraft(recordKeyOf(options)) ?? {})
  saveDraftOnChange(box, field)
  addSendButton(box, actionBar, field)
  reloadWhenCommentIsStored(box, signal)
  box.append(newHeaderBar(box, options), history, actionBar)
  return { record: options, history, mentionMenu, loads: trackLoads(signal) }
}

function saveDraftOnChange(box: HTMLElement, field: HTMLElement): void {
  const saveDraft = () => setDraft(recordKeyOf(stateOf(box).record), readCommentField(field))
  field.addEventListener('input', saveDraft)
  listen(field, 'mention', saveDraft)
}

function reloadWhenCommentIsStored(box: HTMLElement, signal: AbortSignal): void {
  const onCommentStored = ({ detail }: CustomEvent<{ record: string }>) => {
    const isOnSameRecord = detail.record === recordKeyOf(stateOf(box).record)
    if (isOnSameRecord) commentBox(box, 'load')
  }
  listen(document, 'commentStored', onCommentStored, { signal })
}

function newMentionMenuFor(users: readonly MentionableUser[]): MentionMenu | undefined {
  const { supportsMentions, appendsMentionMenuToPage } = commentBehaviour()
  if (!supportsMentions) return undefined
  return newMentionMenu(
    users,
    appendsMentionMenuToPage ? { container: () => document.getElementById('pageComments') } : {},
  )
}

function newHeaderBar(box: HTMLElement, { header, entityType }: CommentBoxOptions): HTMLElement {
  const { acceptsHeader, headerOpensErrand } = commentBehaviour()
  const headerBar = newElementWithRole('headerBar')
  const title = acceptsHeader && header ? header : locale.msgMobileCommon.comments.headerLabel
  headerBar.append(parseFormattedText(title))
  if (headerOpensErrand && entityType === refTypes.ERRAND) {
    makePressable(headerBar)
    headerBar.addEventListener('click', () => openErrand(stateOf(box).record.entityId!))
  }
  return headerBar
}

function openErrand(errandId: Id): void {
  const page = document.getElementById('pageErrand')
  if (page) putRecord(page, 'errandId', errandId)
  activatePage('pageErrand', errandId)
}

/** Adds the button "Send". If the user isn't permitted to write comments, makes the field read-only instead. */
function addSendButton(box: HTMLElement, actionBar: HTMLElement, field: HTMLTextAreaElement): void {
  const { sendCommentLabel } = locale.msgMobileCommon.comments
  const addToBar = () => addButton(actionBar, sendCommentLabel, button => sendComment(box, field, button))
  if (!commentBehaviour().checksPermissions) {
    addToBar()
    return
  }
  vorhold.currentUser().done(user => {
    const canWrite = permissionsOf(user).create
    field.readOnly = !canWrite
    if (canWrite) addToBar()
  })
}

const permissionsOf = (user: TokenUser): CommentPermissions =>
  commentBehaviour().checksPermissions ? getCommentPermissionByUser(user) : { create: true, update: true, delete: true }

function sendComment(box: HTMLElement, field: HTMLTextAreaElement, button: HTMLElement): void {
  const state = stateOf(box)
  if (isAccidentalSecondTap(state, field)) return
  const { record, comments: knownComments } = state
  const operations = findCommentOperations(record.entityType)
  const comment = readCommentOrWarn(field)
  if (!comment || !operations) return

  const recordKey = recordKeyOf(record)
  startSendingDraft(recordKey, comment)
  const request = storeComment(operations, record, comment, knownComments)
  const onSuccess = () => {
    discardSentComment(comment)
    state.lastStoredAt = performance.now()
    fillCommentField(field, {})
    raise(document, 'commentStored', { record: recordKey })
  }
  disableDuringRequest(request, button, field).done(onSuccess, () => restoreDraft(recordKey, comment))
}

/**
 * Whether a tap on "Send" is the second one of a double tap, and the comment has been stored after the first one. The
 * field is empty by then, so the second tap would show a warning about an empty comment.
 */
function isAccidentalSecondTap({ lastStoredAt }: CommentBoxState, field: HTMLElement): boolean {
  const isFieldEmpty = !readCommentField(field).body
  const wasJustStored = lastStoredAt !== undefined && performance.now() - lastStoredAt < doubleTapTime
  return isFieldEmpty && wasJustStored
}

/**
 * Sends a new comment to the server. If the response is lost, all comments are read again, and the new one is only sent
 * a second time if it isn't among them.
 */
function storeComment(
  { createComment }: CommentOperations,
  record: CommentedRecord,
  comment: CommentContent,
  knownComments: readonly Comment[] | undefined,
) {
  const sendRequest = () => callServer(createComment, record.entityId!, comment)
  // If the response is lost, the new comment is looked for on the server. This needs the known comments, because an
  // older comment can have the same text.
  if (!knownComments) return sendRequest()

  const fetchUserAndComments = () => allResults([vorhold.currentUser(), fetchComments(record)])
  const knownIds = new Set(knownComments.map(({ id }) => id))
  const isStored = ([user, comments]: [TokenUser, Comment[]]) => {
    const newComments = comments.filter(({ id }) => !knownIds.has(id))
    const ownNewComments = newComments.filter(({ createdByUsername }) => createdByUsername === user.userEmail)
    return ownNewComments.some(({ body }) => body === comment.body)
  }
  return retryIfLost(sendRequest, fetchUserAndComments, isStored, slowServerTime)
}

function addCommentCard({ record, history, mentionMenu }: CommentBoxState, comment: Comment, user: TokenUser): void {
  let savedComment = comment
  const onUpdated = (updatedComment: Comment) => {
    savedComment = updatedComment
    fillCard(cardElement, updatedComment)
  }
  const openPopup = () =>
    openCommentPopup(savedComment, {
      permissions: permissionsOf(user),
      mentionMenu,
      fetchComments: () => fetchComments(record),
      onUpdated,
      onDeleted: () => hideCard(cardElement),
    })
  const cardElement = newCommentCard(history, comment, user, openPopup)
  if (commentBehaviour().marksUnreadComments && isUnread(comment, user)) {
    cardElement.classList.add('unread')
    dataSources.comment.readNow(comment.id, user.userEmail)
  }
}

/** Cards of the type `info` only have an action button if they also have a badge, so this badge is added. */
const blankBadge = ' '

function newCommentCard(history: HTMLElement, comment: Comment, user: TokenUser, openPopup: () => void): HTMLElement {
  const { showsAvatars, highlightsOwnComments } = commentBehaviour()
  const isOwnComment = comment.createdByUsername === user.userEmail
  const author = comment.createdByFullName ?? ''
  const element = newCard(history, {
    type: isOwnComment ? 'option' : 'info',
    thumbnail: showsAvatars ? avatarOf(author) : undefined,
    actionButtonPosition: 'top',
    bottomBadgeText: blankBadge,
    onActionButtonClick: openPopup,
  })
  element.id = `comment_${comment.id}`
  // The action button is only an icon, so it needs a name for screen readers.
  card(element, 'getActionBar')!.querySelector('.icon')!.ariaLabel = locale.msgMobileCommon.comments.updateLabel
  card(element, 'getContentBar')!.append(div('commentator bold', author), div('comment'), div('commentTime'))
  fillCard(element, comment)
  if (highlightsOwnComments && isOwnComment) card(element, 'toggleHighlight')
  return element
}

/** Whether the comment mentions the user, and the user hasn't read it yet. */
function isUnread(comment: Comment, user: TokenUser): boolean {
  const mentions = validRecords(comment.commentTags)
  return mentions.some(({ email, isRead }) => email === user.userEmail && isRead !== true)
}

function fillCard(element: HTMLElement, comment: Comment): void {
  const text = commentBehaviour().supportsMentions ? highlightTaggedUsersFromCommentBody(comment) : (comment.body ?? '')
  element.querySelector('.comment')!.replaceChildren(parseFormattedText(text))
  element.querySelector('.commentTime')!.textContent = formatDateTime(comment.updated)
}

/** Hides the card of a deleted comment with an animation, so that the user sees which comment disappears. */
async function hideCard(element: HTMLElement): Promise<void> {
  const history = element.parentElement
  element.style.height = `${element.offsetHeight}px`
  element.classList.add('leaving')
  await Promise.allSettled(element.getAnimations().map(({ finished }) => finished))
  element.hidden = true
  // The comments may have been loaded again during the animation. Then the card is no longer in the list.
  if (!history?.contains(element)) return
  const areAllHidden = [...history.children].every(child => (child as HTMLElement).hidden)
  if (areAllHidden) showNoCommentsMessage(history)
}

function showNoCommentsMessage(history: HTMLElement): void {
  const message = document.createElement('p')
  message.textContent = locale.msgMobileCommon.comments.noCommentsMessage
  history.append(div('noCommentsMessageBox', message))
}

function scrollToComment(history: HTMLElement, commentId: Id | undefined): void {
  if (commentId == null) history.scrollTo({ top: history.scrollHeight, behavior: 'smooth' })
  else document.getElementById(`comment_${commentId}`)?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}
