/** The device's query client holds how far each content package is, under this and the package's key. */
export const CONTENT_PROGRESS_KEY = 'content-progress'

export type ContentPhase =
  'idle' | 'checking' | 'verifying' | 'installing' | 'downloading' | 'complete' | 'failed'

/** `loaded` and `total` are bytes. */
export type ContentProgress = Readonly<{
  resource: string
  phase: ContentPhase
  loaded: number | null
  total: number | null
  error: string | null
}>
