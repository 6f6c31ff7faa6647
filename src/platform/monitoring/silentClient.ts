import type { Monitoring, Trace } from './contract'

const trace: Trace = {
  isRecording: () => false,
  startStage: () => () => {},
  setTags: () => {},
  setAttributes: () => {},
  run: (work) => work(),
  end: () => {},
}

/** Reports nothing. */
export const silentClient: Monitoring = {
  start: () => {},
  reportError: () => {},
  reportMessage: () => {},
  addBreadcrumb: () => {},
  recordMilliseconds: () => {},
  flush: async () => false,
  startTrace: () => trace,
  wrapRoot: (component) => component,
}
