/*
 * Turns the one-way channel into requests with answers, and hands the result to components by
 * context. `request` parks its promise in `waiting` under an id until `receive` gets a record with
 * that id. Activity and video records go to subscribers instead. An init record makes a new host
 * for its session.
 */
import { createContext, useContext, useSyncExternalStore } from 'react'
import type { CourseHostMethod } from '@/course/model/courseHost'
import type {
  CourseEnvironment,
  CourseHostRecord,
  CourseVideoEvent,
} from '@/course/player/host/protocol'
import { createListeners } from '@/lib/state/listeners'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { listen, post } from './channel'

/** The application, as the page sees it during one session. */
export type Host = ReturnType<typeof createHost>

export const HostContext = createContext<Host | null>(null)
export const useHost = (): Host => useContext(HostContext)!

/** Whether the learner sees the page. The application refuses most requests while they don't. */
export function useActive(): boolean {
  const { activity } = useHost()
  return useSyncExternalStore(activity.subscribe, activity.getSnapshot).active
}

export function connectHost(onSession: (host: Host) => void): void {
  let host: Host | undefined
  listen((record: CourseHostRecord) => {
    // Records of an earlier session no longer match after this. They have to be dropped, because a
    // new host counts its ids from 1 again and an old reply could settle the wrong request.
    if (record.type === 'init') onSession((host = createHost(record.environment)))
    else if (record.session === host?.environment.session) host.receive(record)
  })
}

function createHost(environment: CourseEnvironment) {
  const activity = createSnapshotStore({ active: environment.active })
  const videoEvents = createListeners<[id: string, event: CourseVideoEvent]>()
  const waiting = new Map<string, { resolve(result: never): void; reject(error: Error): void }>()
  let lastId = 0

  const send = (record: object) => post({ session: environment.session, ...record })
  const request = <Result = null>(method: CourseHostMethod, params?: unknown) =>
    new Promise<Result>((resolve, reject) => {
      const id = String((lastId += 1))
      // Registered before the record goes out, so that a reply finds its caller however soon it
      // comes.
      waiting.set(id, { resolve, reject })
      send({ id, method, params })
    })

  return {
    environment,
    activity,
    subscribeVideo: videoEvents.subscribe,
    send,
    request,
    /** A lesson goes on without its sounds and vibrations. */
    cue: (cue: string) => send({ type: 'course-feedback', cue }),
    haptic: (kind: string) => void request('haptic', { kind }).catch(() => {}),

    receive(record: Exclude<CourseHostRecord, { type: 'init' }>): void {
      if (record.type === 'activity') return activity.update({ active: record.active })
      if (record.type === 'course-video-event') return videoEvents.notify(record.id, record.event)
      // What is left is a reply. Its entry goes before it settles, so a second reply with the same
      // id does nothing.
      const caller = waiting.get(record.id)
      waiting.delete(record.id)
      if (record.error === undefined) caller?.resolve(record.result as never)
      else caller?.reject(new Error(record.error))
    },
  }
}
