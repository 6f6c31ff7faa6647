import { t, type SourceText } from '@/i18n/translator'

/** Translates at every reading: the learner may change the language while the error is shown. */
export function speakToLearner(error: Error, key: SourceText): void {
  Object.defineProperty(error, 'message', { configurable: true, get: () => t(key) })
}
