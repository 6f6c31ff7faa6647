export type StatusNoticeRequest = {
  /** Already translated. */
  label: string
  duration: number
  /** "connection", "pending" or "warning" get a bar with an icon; without one it is a short text. */
  kind?: string
  /** The learner has seen this notice before: it comes back and leaves without any motion. */
  replay?: boolean
}

/** Shows a notice and returns what ends it early. */
export type PresentNotice = (request: StatusNoticeRequest) => () => void
