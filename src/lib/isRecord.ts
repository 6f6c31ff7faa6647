/** Whether a value that came from outside is a JSON object. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Nothing can be read from what is no JSON object. */
export const asRecord = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {})
