// Made by scripts/make-content.ts.
import type { PackagedSpeechTable } from './packagedSpeech'

/**
 * Empty bindings make each lookup in this table give undefined.
 */
export const packagedSpeechTable: PackagedSpeechTable = { profile: 'aoede-ja-normal-v1', bindings: {}, assets: {} }
