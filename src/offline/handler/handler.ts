/**
 * Works on without a network: answers reads from what the server told earlier, keeps every change on the device until the
 * server has it, and shows it to the user at once. The framework's offline layer calls it, and the workbench brings it.
 * Here stands when that happens; `answers.ts` tells how reads are answered, `upload.ts` how changes are sent, and
 * `changes.ts` what becomes of one.
 */
import { framework } from '../../core/framework.ts'
import { offline } from '../offline.ts'
import type { OfflineDataHandler } from '../routing.ts'
import { createAnswers, type Device } from './answers.ts'
import { type Change, isWaiting, newChange, pictureIn, replyTo } from './changes.ts'
import { type Access, createServer, patience } from './server.ts'
import { openStore, type Store } from './store.ts'
import { type ChangeStore, type Progress, type Queue, sendNext, settleNext } from './upload.ts'

export interface OfflineHandler extends OfflineDataHandler {
  /** Calls back whenever changes have come, gone or been refused, in this tab or another. */
  onChange(listener: () => void): void
  /** All that isn't on the server, the oldest first. */
  changes(): Promise<readonly Change[]>
  /** Sends a refused change once more, with what was refused because of it. */
  sendAgain(change: Change): Promise<void>
  discard(change: Change): Promise<void>
}

export interface Host {
  /** Who is signed in, and how their server is reached. */
  connect(): Promise<Access & { user: string }>
  /** A change could not be kept: its caller never hears of it, so the user has to. */
  onLost(failure: unknown): void
  onSignedOut(): void
}

interface Opened extends Device {
  name: string
  otherTabs: BroadcastChannel
}

/** Between two tries, in milliseconds. */
const pause = 5000

export function createOfflineHandler(host: Host): OfflineHandler {
  /** Unknown until it has been read. */
  let queue: Queue | undefined
  /** Changes on their way into the store. */
  let storing = 0
  let uploading: Promise<void> | undefined
  /** By the time that only goes forward: phones set their clock when they find a network. */
  let nextTry = 0
  /** When no earlier try of an unsettled change can take effect any more. */
  let settlesAt = 0
  /** The server refuses the user's token: it goes on when the page is opened after the next sign-in. */
  let isSignedOut = false
  let opening: Promise<Opened> | undefined
  const listeners: (() => void)[] = []
  const answers = createAnswers(open, () => queue)

  function open(): Promise<Opened> {
    opening ??= begin().catch(failure => {
      // A device that was full may have room by then.
      setTimeout(forget, pause)
      throw failure
    })
    return opening
  }

  const forget = () => {
    opening = undefined
  }

  async function begin(): Promise<Opened> {
    const { user, ...access } = await host.connect()
    const name = `offline ${access.base} ${user}`
    const store = await openStore(name, () => {
      otherTabs.close()
      forget()
    })
    const otherTabs = new BroadcastChannel(name)
    otherTabs.addEventListener('message', () => readQueue(store))
    await readQueue(store)
    return { name, store, server: createServer(framework, access), otherTabs }
  }

  async function readQueue(store: Store): Promise<void> {
    const known = queue?.unsettled.map(({ number }) => number) ?? []
    queue = await store.read()
    if (queue.unsettled.some(({ number }) => !known.includes(number))) settlesAt = performance.now() + patience.record
    noteActivity()
    offline.refreshSyncStatus()
    for (const listener of listeners) listener()
  }

  async function change(act: (store: Store) => Promise<void>): Promise<void> {
    const opened = await open()
    await act(opened.store)
    await tellChanged(opened)
  }

  /** The queue is another one now, for all tabs. */
  async function tellChanged({ store, otherTabs }: Opened): Promise<void> {
    otherTabs.postMessage(undefined)
    await readQueue(store)
  }

  const hasWaiting = () => queue?.changes.some(isWaiting) === true
  const canSettle = () => Boolean(queue?.unsettled.length) && performance.now() >= settlesAt
  const hasWork = () => hasWaiting() || canSettle()

  /** As long as changes wait that could be sent, the header doesn't say that all is in sync. */
  function noteActivity(): void {
    offline._uploadIsActive = hasWaiting() && offline.isOnline()
  }

  /** Asked five times a second. */
  function upload(): Promise<void> {
    noteActivity()
    if (uploading) return uploading
    if (!queue) open().catch(() => {})
    if (!offline.isOnline() || !hasWork() || isSignedOut || performance.now() < nextTry) return Promise.resolve()
    uploading = inOneTab(uploadAll)
      .catch(failure => console.error('The waiting changes could not be sent.', failure))
      .finally(() => {
        uploading = undefined
        nextTry = performance.now() + (hasWork() ? pause : 0)
      })
    return uploading
  }

  async function uploadAll(opened: Opened): Promise<void> {
    const { store, server } = opened
    const finish: ChangeStore['finish'] = async (change, pictureId) => {
      await answers.addSent(change, pictureId)
      await store.finish(change, pictureId)
    }
    let progress: Progress = 'next'
    while (progress === 'next' && offline.isOnline()) {
      progress = await sendNext({ ...store, finish }, server)
      if (progress === 'empty' && canSettle()) progress = await settleNext(store, server)
      if (progress !== 'empty') await tellChanged(opened)
    }
    if (progress === 'signIn') {
      isSignedOut = true
      host.onSignedOut()
    }
  }

  /** A browser knows locks on secure pages only. */
  async function inOneTab(work: (opened: Opened) => Promise<void>): Promise<void> {
    const opened = await open()
    if (!navigator.locks) return work(opened)
    return navigator.locks.request(opened.name, { ifAvailable: true }, lock => (lock ? work(opened) : undefined))
  }

  return {
    sync: () => void upload(),
    checkUpdateQueue: onEnd => void upload().then(() => onEnd?.()),
    updateCacheByLightSync: onEnd => void answers.refresh().then(() => onEnd()),
    getSyncObject(onAnswer) {
      const tell = () => onAnswer(Object.fromEntries(queue?.changes.map(it => [it.number, it]) ?? []))
      if (queue) tell()
      else open().then(tell, tell)
    },
    updateDataByCBID(CBID, args, onAnswer) {
      const made = newChange(CBID, args)
      storing++
      change(store => store.add(made))
        .finally(() => storing--)
        .then(() => onAnswer(replyTo(made)), host.onLost)
    },
    getDataByCBID: (CBID, args, onAnswer) => void answers.answerTo(CBID, structuredClone(args)).then(onAnswer),
    received: answers.received,
    hasChanges() {
      if (!queue) open().catch(() => {})
      // Of what goes past the queue, nobody knows later that it was newer than a refused or unsettled change.
      return !queue || storing > 0 || queue.changes.length + queue.unsettled.length > 0
    },

    onChange: listener => void listeners.push(listener),
    changes: () => open().then(() => queue!.changes),
    sendAgain: refused =>
      change(async store => {
        for (const { refusal: _, failures: __, ...again } of withFollowers(refused)) await store.replace(again)
        nextTry = 0
      }),
    discard: refused => change(store => store.remove(withFollowers(refused))),
  }

  /** A picture with the changes to it, which mean nothing without it. */
  function withFollowers(first: Change): Change[] {
    const { pictureId } = first
    return queue!.changes.filter(
      ({ number, args }) => number === first.number || (pictureId !== undefined && pictureIn(args) === pictureId),
    )
  }
}
