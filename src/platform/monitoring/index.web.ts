import type { Monitoring } from './contract'
import { silentClient } from './silentClient'

type Send = (client: Monitoring) => void

let client: Monitoring | undefined
/** What is reported while the client's code is on its way. Absent when there is none to come. */
let waiting: Send[] | undefined

const report = (send: Send): void => {
  if (client) send(client)
  else waiting?.push(send)
}

// The client is larger than the rest of the first page, so a browser gets it afterwards.
export const monitoring: Monitoring = {
  start(options) {
    if (!options.dsn) return
    waiting = []
    import('./hostedClient').then(
      ({ monitoring: loaded }) => {
        loaded.start(options)
        client = loaded
        for (const send of waiting ?? []) send(loaded)
        waiting = undefined
      },
      () => {
        waiting = undefined
      },
    )
  },
  reportError: (...args) => report((to) => to.reportError(...args)),
  reportMessage: (...args) => report((to) => to.reportMessage(...args)),
  addBreadcrumb: (...args) => report((to) => to.addBreadcrumb(...args)),
  recordMilliseconds: (...args) => report((to) => to.recordMilliseconds(...args)),
  flush: () => (client ?? silentClient).flush(),
  startTrace: (...args) => (client ?? silentClient).startTrace(...args),
  wrapRoot: (component) => component,
}
