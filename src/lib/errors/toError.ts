import { errorText } from './errorText'

/** Anything can be thrown, even `undefined`. */
export const toError = (thrown: unknown): Error =>
  thrown instanceof Error ? thrown : new Error(errorText(thrown))
