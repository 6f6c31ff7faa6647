/** A refusal with the status and the body that the caller gets to see. */
export class HttpError extends Error {
  override readonly name = 'HttpError'
  readonly status: number
  readonly body: (requestId: string) => unknown

  constructor(status: number, message: string, body: (requestId: string) => unknown) {
    super(message)
    this.status = status
    this.body = body
  }
}

/** The app API's way to refuse: a problem record that names its request. */
export function problem(status: number, code: string, detail: string): HttpError {
  return new HttpError(status, `${code}: ${detail}`, (requestId) => ({
    code,
    title: code,
    detail,
    requestId,
  }))
}

export const invalid = (detail: string) => problem(422, 'VALIDATION_FAILED', detail)
export const notFound = (detail = 'There is nothing here.') =>
  problem(404, 'RESOURCE_NOT_FOUND', detail)
export const unauthenticated = (detail = 'Sign in to continue.') =>
  problem(401, 'UNAUTHENTICATED', detail)
