/** What every line of the development log begins with. */
export const DEBUG_LOG_PREFIX = '[pelto]'

export type DebugFields = Record<string, unknown>
export type DebugRecord = {
  level: 'debug' | 'error'
  category: string
  event: string
  fields: DebugFields
}

// These come many times a second while a feed is on the screen and drown everything else.
const MUTED_MEDIA_EVENTS = new Set([
  'cache hit',
  'poster ready',
  'task scheduled',
  'task cancelled',
])

let writer: ((record: DebugRecord) => void) | undefined

/** Release builds never set one, and then the log costs nothing. */
export function setDebugLogWriter(next: ((record: DebugRecord) => void) | undefined): void {
  writer = next
}

export function debugLog(category: string, event: string, fields: DebugFields = {}): void {
  write('debug', category, event, fields)
}

export function debugFail(category: string, event: string, fields: DebugFields = {}): void {
  write('error', category, event, fields)
}

function write(
  level: DebugRecord['level'],
  category: string,
  event: string,
  fields: DebugFields,
): void {
  if (!writer || (category === 'media' && MUTED_MEDIA_EVENTS.has(event))) return
  try {
    writer({ level, category, event, fields })
  } catch {
    // Logging never fails the code that logs.
  }
}

/** The writer of development builds. */
export function writeDebugLogToConsole({ level, category, event, fields }: DebugRecord): void {
  console[level](`${DEBUG_LOG_PREFIX} ${category} ${event}`, fields)
}

const processWide = globalThis as { __peltoDebugRuntime?: string }
// Kept on the global object: a reload of the script is still the same process.
const runtimeId = (processWide.__peltoDebugRuntime ??= `${Date.now().toString(36)}-${Array.from(
  { length: 8 },
  () => Math.floor(Math.random() * 36).toString(36),
).join('')}`)
let operations = 0

/** Names one operation in the log and tells how long it has been running. */
export function debugOperation(): () => { operationId: string; elapsedMs: number } {
  operations += 1
  const operationId = `${runtimeId}-${Date.now().toString(36)}-${operations}`
  const startedAt = performance.now()
  return () => ({ operationId, elapsedMs: Math.round(performance.now() - startedAt) })
}

/** The part of a URL that may be logged: paths and queries can hold ids and tickets. */
export function debugOrigin(url: string): string {
  try {
    return new URL(url).origin
  } catch (error) {
    const reason = error instanceof Error ? error.name : 'invalid-url'
    debugLog('debug', 'origin_parse_failed', { outcome: 'swallowed', reason })
    return 'invalid-url'
  }
}
