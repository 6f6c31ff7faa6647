/*
 * Keeps the latest speech events in one list for the whole module, dropping the oldest when a 65th
 * arrives. Readers get a copy of the list, so sorting or emptying it leaves the log as it was.
 */
import { speechKey } from './speechKeys'
import type { PlayableSpeech } from './speechRequest'

const SPEECH_TRACE_LIMIT = 64

type SpeechEvent = 'requested' | 'system-fallback' | 'recorded-play' | 'cancel-or-finish'
type SpeechTraceEntry = { time: number; request: string; event: SpeechEvent; context?: string }

const trace: SpeechTraceEntry[] = []

export function traceSpeech(speech: PlayableSpeech, event: SpeechEvent): void {
  // A speech with neither `uri` nor `kana` is named by its speech key.
  const request = 'uri' in speech ? speech.uri : 'kana' in speech ? speech.kana : speechKey(speech)
  const context = speech.context ?? ('text' in speech ? speech.identityId : undefined)
  trace.push({ time: Date.now(), request, event, context })
  if (trace.length > SPEECH_TRACE_LIMIT) trace.shift()
}

/** What was spoken lately, and how, oldest first. */
export const speechDiagnostics = (): SpeechTraceEntry[] => [...trace]
