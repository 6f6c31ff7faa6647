const MAX_TEXT_LENGTH = 1000
const MAX_FIELDS = 24
const SENSITIVE_NAME =
  /token|authorization|cookie|password|secret|ticket|subtitle|answer|email|jwt/i

/** Redacts tokens, tickets and passwords. */
export function sanitizeText(text: string): string {
  return (
    text
      .replace(/\bBearer\s+[^\s"\\]+/gi, 'Bearer [redacted]')
      .replace(/\bguest_[\da-f]{8}-[\da-f-]+/gi, 'guest_[redacted]')
      // Tokens have three parts, course tickets two, of which the second is a long signature. Matches
      // also what only begins like one: searching such a run again and again takes seconds.
      .replace(/\beyJ[\w-]+(\.[\w-]+\.[\w-]+|\.[\w-]{20,})?/g, (run, rest) =>
        rest ? '[redacted-jwt]' : run,
      )
      .replace(/(token|ticket|secret|password|playback)=[^\s&]+/gi, '$1=[redacted]')
      .slice(0, MAX_TEXT_LENGTH)
  )
}

/** Keeps plain values only: what a record or a list holds can't be judged by its name. */
export function sanitizeRecord(record: Record<string, unknown> = {}): Record<string, unknown> {
  const sanitized: Record<string, unknown> = {}
  for (const [name, value] of Object.entries(record).slice(0, MAX_FIELDS)) {
    if (SENSITIVE_NAME.test(name)) sanitized[name] = '[redacted]'
    else if (typeof value === 'string') sanitized[name] = sanitizeText(value)
    else if (typeof value === 'number' || typeof value === 'boolean' || value === null) {
      sanitized[name] = value
    } else if (value instanceof Error) {
      sanitized[name] = { name: value.name, message: sanitizeText(value.message) }
    }
  }
  return sanitized
}
