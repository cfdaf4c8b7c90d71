/** Answers reads on the device: with what the server told last, and over it the changes that it didn't know of then. */
import { encodeQuery } from '../../catalogue/query.ts'
import { framework } from '../../core/framework.ts'
import type { Id } from '../../core/ids.ts'
import { pictureAddress } from '../../core/pictureAddress.ts'
import { offline } from '../offline.ts'
import { cbids } from '../operations/cbids.ts'
import { type Change, pictureIn, pictureRecordOf, withServerIds } from './changes.ts'
import { contentOf } from './pictures.ts'
import { patience, type Server } from './server.ts'
import type { Store } from './store.ts'
import type { Queue } from './upload.ts'
import { changingCBIDs, withWaitingChanges } from './waitingChanges.ts'

export interface Device {
  store: Store
  server: Server
}

const refreshAge = 5 * 60_000
const refreshesAtOnce = 10
const { thumbnailAddress, pictureFileAddress, thumbnail, pictureFile } = cbids
const neverRefreshed: readonly number[] = [thumbnail, pictureFile, cbids.buildingModel, cbids.floorModel]

/** The queue is known as soon as the device was opened once. */
export function createAnswers(open: () => Promise<Device>, queue: () => Queue | undefined) {
  /** What the server got lately: the answer to a read that was asked before may not know of it. */
  let sent: { change: Change; at: number }[] = []
  let refreshing: Promise<void> | undefined

  /** An answer as the server would give it now, had it been asked for at that time. */
  function withSent(CBID: number, args: unknown, answer: unknown, askedAt: number): unknown {
    const changes = sent.filter(({ at }) => at >= askedAt).map(({ change }) => change)
    return withWaitingChanges(CBID, args, answer, { changes, pictureIds: new Map() })
  }

  async function keep(store: Store, CBID: number, args: unknown, received: unknown, askedAt: number): Promise<unknown> {
    const answer = withSent(CBID, args, received, askedAt)
    await store.keep(keyOf(CBID, args), { CBID, args, answer, askedAt: Date.now() }).catch(tellUnkept)
    return answer
  }

  async function ask(CBID: number, args: unknown, { store, server }: Device): Promise<unknown> {
    const start = performance.now()
    return keep(store, CBID, args, await server.ask(CBID, args), start)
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

    const device = await open()
    const { changes, pictureIds } = queue()!
    const made = changes.find(({ pictureId }) => pictureId !== undefined && pictureId === pictureIn(args))
    if (made && CBID !== cbids.picture) return contentOf(made)
    const asked = Array.isArray(given) ? given : withServerIds(args, pictureIds)
    const keptAnswer = async () => (await device.store.answer(keyOf(CBID, asked)))?.answer
    const answer = made
      ? pictureRecordOf(made)
      : await (offline.isOnline() ? ask(CBID, asked, device).catch(keptAnswer) : keptAnswer())
    return withWaitingChanges(CBID, asked, answer, queue()!)
  }

  async function refreshOldest(): Promise<void> {
    const device = await open()
    const { store } = device
    const old = (await store.answersOlderThan(refreshAge)).filter(
      ({ key, CBID }) => key.startsWith(`${framework.version} `) && !neverRefreshed.includes(CBID),
    )
    for (const { key } of old.slice(0, refreshesAtOnce)) {
      if (!offline.isOnline()) return
      const kept = (await store.answer(key))!
      // One that the server refuses now makes room for the others. Meanwhile the page may have got a newer one.
      await ask(kept.CBID, kept.args, device).catch(async () =>
        store.keep(key, { ...(await store.answer(key))!, askedAt: Date.now() }),
      )
    }
  }

  return {
    /** Undefined where the device has no answer. */
    answerTo: (CBID: number, args: unknown): Promise<unknown> =>
      answerTo(CBID, args).catch(failure => console.warn('The device has no answer.', failure)),

    /** An answer that the page got by itself. The caller is given what this returns. */
    received(CBID: number, args: unknown, answer: unknown, askedAt = performance.now()): unknown {
      // An address leads nowhere without a network.
      if (CBID === thumbnailAddress || CBID === pictureFileAddress) return answer
      const copy = structuredClone({ args, answer })
      open()
        .then(({ store }) => keep(store, CBID, copy.args, copy.answer, askedAt))
        .catch(tellUnkept)
      const known = queue()
      return known ? withWaitingChanges(CBID, args, withSent(CBID, args, answer, askedAt), known) : answer
    },

    /** The server has got a change: what was kept before would be outdated once that leaves the queue. */
    async addSent(change: Change, pictureId?: Id): Promise<void> {
      const done = pictureId === undefined ? change : { ...change, pictureId: String(pictureId) }
      const at = performance.now()
      sent = [...sent.filter(earlier => earlier.at > at - patience.picture), { change: done, at }]
      // A change that stayed because of a full device would be sent again and again, and hold up all others.
      await open()
        .then(({ store }) => store.revise(changingCBIDs, ({ CBID, args, answer }) => withSent(CBID, args, answer, at)))
        .catch(tellUnkept)
    },

    refresh(): Promise<void> {
      refreshing ??= refreshOldest()
        .catch(failure => console.warn('What the device knows could not be renewed.', failure))
        .finally(() => {
          refreshing = undefined
        })
      return refreshing
    },
  }
}

const tellUnkept = (failure: unknown) => console.warn('An answer could not be kept.', failure)

/** 7 and "7" ask for the same, and so does another order. */
function keyOf(CBID: number, args: unknown): string {
  const members = Object.entries(args ?? {}).sort(([a], [b]) => (a < b ? -1 : 1))
  return `${framework.version} ${CBID} ${encodeQuery(Object.fromEntries(members))}`
}
