/**
 * Works on without a network: answers reads from what the server told earlier, keeps every change on the device until the
 * server has it, and shows it to the user at once. The framework's offline layer calls it, and the workbench brings it.
 */
import { encodeQuery } from '../../catalogue/query.ts'
import { type Framework, framework } from '../../core/framework.ts'
import { pictureAddress } from '../../core/pictureAddress.ts'
import { offline } from '../offline.ts'
import { cbids } from '../operations/cbids.ts'
import type { OfflineDataHandler } from '../routing.ts'
import { type Change, isWaiting, newChange, pictureIn, pictureRecordOf, replyTo, withServerIds } from './changes.ts'
import { contentOf } from './pictures.ts'
import { type Access, createServer, patience, type Server } from './server.ts'
import { openStore, type Store } from './store.ts'
import { type Queue, sendNext, settleNext } from './upload.ts'
import { changingCBIDs, withWaitingChanges } from './waitingChanges.ts'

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

interface Opened {
  name: string
  store: Store
  server: Server
}

/** Between two tries, in milliseconds. */
const pause = 5000
const refreshAge = 5 * 60_000
const refreshesAtOnce = 10
const { thumbnailAddress, pictureFileAddress, thumbnail, pictureFile } = cbids
const neverRefreshed: readonly number[] = [thumbnail, pictureFile, cbids.buildingModel, cbids.floorModel]

export function createOfflineHandler(host: Host): OfflineHandler {
  /** Unknown until it has been read. */
  let queue: Queue | undefined
  /** Changes on their way into the store. */
  let storing = 0
  let uploading: Promise<void> | undefined
  let refreshing: Promise<void> | undefined
  /** By the time that only goes forward: phones set their clock when they find a network. */
  let nextTry = 0
  /** When no earlier try of an unsettled change can take effect any more. */
  let settlesAt = 0
  /** What the server got lately: the answer to a read that was asked before may not know of it. */
  let sent: { change: Change; at: number }[] = []
  /** The server refuses the user's token: it goes on when the page is opened after the next sign-in. */
  let isSignedOut = false
  let opening: Promise<Opened> | undefined
  let tellOtherTabs = () => {}
  const listeners: (() => void)[] = []

  const open = () => {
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
      channel.close()
      forget()
    })
    const channel = new BroadcastChannel(name)
    channel.addEventListener('message', () => readQueue(store))
    tellOtherTabs = () => channel.postMessage(undefined)
    await readQueue(store)
    return { name, store, server: createServer(framework, access) }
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
    const { store } = await open()
    await act(store)
    tellOtherTabs()
    await readQueue(store)
  }

  const hasWaiting = () => queue?.changes.some(isWaiting) === true
  const canSettle = () => Boolean(queue?.unsettled.length) && performance.now() >= settlesAt

  /** As long as changes wait that could be sent, the header doesn't say that all is in sync. */
  function noteActivity(): void {
    offline._uploadIsActive = hasWaiting() && offline.isOnline()
  }

  /** Asked five times a second. */
  function upload(): Promise<void> {
    noteActivity()
    if (uploading) return uploading
    if (!queue) open().catch(() => {})
    const hasWork = offline.isOnline() && (hasWaiting() || canSettle())
    if (!hasWork || isSignedOut || performance.now() < nextTry) return Promise.resolve()
    uploading = inOneTab(uploadAll)
      .catch(failure => console.error('The waiting changes could not be sent.', failure))
      .finally(() => {
        uploading = undefined
        nextTry = performance.now() + (hasWaiting() || canSettle() ? pause : 0)
      })
    return uploading
  }

  /** What was read before a change reached the server would be outdated from then on. */
  const remembering = (store: Store): Store => ({
    ...store,
    async finish(change, pictureId) {
      const done = pictureId === undefined ? change : { ...change, pictureId: String(pictureId) }
      const at = performance.now()
      sent = [...sent.filter(earlier => earlier.at > at - patience.picture), { change: done, at }]
      const revising = store.revise(changingCBIDs, ({ CBID, args, answer }) => withSent(CBID, args, answer, at))
      // A change that stayed for it would be sent again and again, and hold up all others.
      await revising.catch(tellUnkept)
      await store.finish(change, pictureId)
    },
  })

  /** An answer as the server would give it now, had it been asked for at that time. */
  function withSent(CBID: number, args: unknown, answer: unknown, askedAt: number): unknown {
    const changes = sent.filter(({ at }) => at >= askedAt).map(({ change }) => change)
    return withWaitingChanges(CBID, args, answer, { changes, pictureIds: queue?.pictureIds ?? new Map() })
  }

  async function uploadAll({ store, server }: Opened): Promise<void> {
    while (offline.isOnline()) {
      let progress = await sendNext(remembering(store), server)
      if (progress === 'empty' && canSettle()) progress = await settleNext(store, server)
      if (progress === 'empty') return
      await change(async () => {})
      if (progress === 'signIn') {
        isSignedOut = true
        host.onSignedOut()
      }
      if (progress !== 'next') return
    }
  }

  /** A browser knows locks on secure pages only. */
  async function inOneTab(work: (opened: Opened) => Promise<void>): Promise<void> {
    const opened = await open()
    if (!navigator.locks) return work(opened)
    return navigator.locks.request(opened.name, { ifAvailable: true }, lock => (lock ? work(opened) : undefined))
  }

  async function ask(CBID: number, args: unknown, { store, server }: Opened): Promise<unknown> {
    const start = performance.now()
    const answer = withSent(CBID, args, await server.ask(CBID, args), start)
    await store.keep(keyOf(framework, CBID, args), { CBID, args, answer, askedAt: Date.now() }).catch(tellUnkept)
    return answer
  }

  async function answerTo(CBID: number, given: unknown): Promise<unknown> {
    const args = (given ?? {}) as Record<string, unknown>
    if (CBID === thumbnailAddress || CBID === pictureFileAddress) {
      const content = await answerTo(CBID === thumbnailAddress ? thumbnail : pictureFile, args)
      return content === undefined ? undefined : pictureAddress(content as string)
    }
    if (CBID === cbids.activityGeneralInfo) {
      const { activityId, workspaceId, ...query } = args
      const [activity, workspace] = await Promise.all([
        answerTo(cbids.activity, { ...query, activityId }),
        answerTo(cbids.workspaceInfo, { ...query, workspaceId }),
      ])
      return activity && { ...activity, workspace }
    }

    const opened = await open()
    const made = queue!.changes.find(({ pictureId }) => pictureId !== undefined && pictureId === pictureIn(args))
    if (made && CBID !== cbids.picture) return contentOf(made)
    const asked = Array.isArray(given) ? given : withServerIds(args, queue!.pictureIds)
    const keptAnswer = async () => (await opened.store.answer(keyOf(framework, CBID, asked)))?.answer
    const answer = made
      ? pictureRecordOf(made)
      : await (offline.isOnline() ? ask(CBID, asked, opened).catch(keptAnswer) : keptAnswer())
    return withWaitingChanges(CBID, asked, answer, queue!)
  }

  async function refreshOldest(): Promise<void> {
    const opened = await open()
    const old = (await opened.store.answersOlderThan(refreshAge)).filter(
      ({ key, CBID }) => key.startsWith(`${framework.version} `) && !neverRefreshed.includes(CBID),
    )
    for (const { key } of old.slice(0, refreshesAtOnce)) {
      if (!offline.isOnline()) return
      const kept = (await opened.store.answer(key))!
      // One that the server refuses now makes room for the others. Meanwhile the page may have got a newer one.
      await ask(kept.CBID, kept.args, opened).catch(async () =>
        opened.store.keep(key, { ...(await opened.store.answer(key))!, askedAt: Date.now() }),
      )
    }
  }

  return {
    sync: () => void upload(),
    checkUpdateQueue: onEnd => void upload().then(() => onEnd?.()),
    updateCacheByLightSync(onEnd) {
      refreshing ??= refreshOldest()
        .catch(failure => console.warn('What the device knows could not be renewed.', failure))
        .finally(() => {
          refreshing = undefined
        })
      refreshing.then(() => onEnd())
    },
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
    getDataByCBID(CBID, args, onAnswer) {
      answerTo(CBID, structuredClone(args))
        .catch(failure => console.warn('The device has no answer.', failure))
        .then(onAnswer)
    },
    received(CBID, args, answer, start = performance.now()) {
      // An address leads nowhere without a network.
      if (CBID === thumbnailAddress || CBID === pictureFileAddress) return answer
      const kept = structuredClone({ CBID, args, answer, askedAt: Date.now() })
      open()
        .then(({ store }) => {
          const current = { ...kept, answer: withSent(CBID, kept.args, kept.answer, start) }
          return store.keep(keyOf(framework, CBID, kept.args), current)
        })
        .catch(tellUnkept)
      return queue ? withWaitingChanges(CBID, args, withSent(CBID, args, answer, start), queue) : answer
    },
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

const tellUnkept = (failure: unknown) => console.warn('An answer could not be kept.', failure)

/** 7 and "7" ask for the same, and so does another order. */
function keyOf({ version }: Framework, CBID: number, args: unknown): string {
  const members = Object.entries(args ?? {}).sort(([a], [b]) => (a < b ? -1 : 1))
  return `${version} ${CBID} ${encodeQuery(Object.fromEntries(members))}`
}
