import type { Monitoring, Trace } from './contract'

/**
 * The client weighs more than our own start page. So the browser fetches it beside that page, and only
 * where reports go anywhere; what happens until it is there is reported then.
 */
let arriving: Promise<Monitoring> | undefined
let client: Monitoring | undefined

function report(work: (client: Monitoring) => void): void {
  if (client) work(client)
  else arriving?.then(work).catch(() => {}) // a client that can't be fetched has nobody to tell
}

const unrecorded: Trace = {
  isRecording: () => false,
  startStage: () => () => {},
  setTags: () => {},
  setAttributes: () => {},
  run: (work) => work(),
  end: () => {},
}

export const monitoring: Monitoring = {
  start(options) {
    if (!options.dsn) return
    arriving = import('./hostedClient').then(({ monitoring: hosted }) => {
      hosted.start(options)
      client = hosted
      return hosted
    })
    arriving.catch(() => {})
  },
  reportError: (error, details) => report((hosted) => hosted.reportError(error, details)),
  reportMessage: (message, details) => report((hosted) => hosted.reportMessage(message, details)),
  addBreadcrumb: (breadcrumb) => report((hosted) => hosted.addBreadcrumb(breadcrumb)),
  recordMilliseconds: (name, milliseconds, attributes) =>
    report((hosted) => hosted.recordMilliseconds(name, milliseconds, attributes)),
  flush: () =>
    arriving?.then((hosted) => hosted.flush()).catch(() => false) ?? Promise.resolve(true),
  startTrace: (name, details) => client?.startTrace(name, details) ?? unrecorded,
  // What the client's own wrapper adds, touches and native frames, has no meaning in a browser.
  wrapRoot: (component) => component,
}
