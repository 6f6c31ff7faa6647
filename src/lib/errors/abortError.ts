/** A cancellation: nothing failed, and nobody is told. An `Error` on every platform, unlike `DOMException`. */
export function abortError(message = 'The operation was aborted.'): Error {
  const error = new Error(message)
  error.name = 'AbortError'
  return error
}
