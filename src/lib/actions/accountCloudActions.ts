import { appApi } from '@/lib/app-api/appApi'
import { asRecord, isFilled, isRecord } from '@/lib/valueChecks'
import { type ClipQualityReason, isClipQualityReason } from './clipQualityReasons'
import { accountCloudAction } from './cloudAction'
import { type PlaybackWindow, validatePlaybackWindow } from './playbackWindow'

/** Moves the part of its media that a clip plays, if it still is where the editor saw it. */
export type PlaybackWindowIntent = {
  clip: string
  startMs: number
  endMs: number
  expectedStartMs: number
  expectedEndMs: number
}

export const playbackWindowAction = accountCloudAction<PlaybackWindowIntent, PlaybackWindow>({
  key: 'clip.playback-window',
  endpointContract: 'reviseClipPlaybackWindow:committed-response',
  decode(input) {
    const { clip, startMs, endMs, expectedStartMs, expectedEndMs } = asRecord(input)
    const isValid =
      isFilled(clip) && isWindow(startMs, endMs) && isWindow(expectedStartMs, expectedEndMs)
    if (!isValid) throw new Error('Invalid playback window intent.')
    return { clip, startMs, endMs, expectedStartMs, expectedEndMs } as PlaybackWindowIntent
  },
  subject: ({ clip }) => clip,
  request: ({ clip, ...window }) => appApi.revisePlaybackWindow(clip, window),
  result(answer, { clip, startMs, endMs }) {
    validatePlaybackWindow(answer, clip, startMs, endMs)
    return answer
  },
})

/** Judges whether a clip is good enough for learners, if nobody has judged otherwise meanwhile. */
export type ClipQualificationIntent = {
  clip: string
  qualified: boolean
  /** The verdict that held when the manager judged. */
  expectedQualified: boolean
  /** Why the clip isn't good enough. Absent for a good one. */
  reason?: ClipQualityReason
}

export const clipQualificationAction = accountCloudAction<ClipQualificationIntent, undefined>({
  key: 'clip.qualification',
  endpointContract: 'reviseClipQualification:committed-204',
  decode(input) {
    const { clip, qualified, expectedQualified, reason } = asRecord(input)
    const isValid =
      isFilled(clip) &&
      typeof qualified === 'boolean' &&
      typeof expectedQualified === 'boolean' &&
      (qualified ? reason === undefined : isClipQualityReason(reason))
    if (!isValid) throw new Error('Invalid clip qualification intent.')
    const intent = { clip, qualified, expectedQualified, ...(!qualified && { reason }) }
    return intent as ClipQualificationIntent
  },
  subject: ({ clip }) => clip,
  request: ({ clip, ...verdict }) => appApi.reviseClipQualification(clip, verdict),
  result(answer) {
    if (answer !== undefined) throw new Error('Invalid clip qualification acknowledgement.')
    return undefined
  },
})

/** Allows or forbids the assistant to use what the learner writes. */
export type AiConsentIntent = {
  /** The version of the text that the learner has read. */
  version: string
  accepted: boolean
  /** The access-token owner who was asked: nobody else's consent may be changed. */
  owner: string
}

export type AiConsent = {
  requiredVersion: string
  accepted: boolean
  /** What the learner is told before agreeing and before withdrawing, by interface language. */
  disclosure: { en: AiDisclosure } & Partial<Record<string, AiDisclosure>>
}

type AiDisclosure = { consent: string; withdrawal: string }

export const aiConsentAction = accountCloudAction<AiConsentIntent, AiConsent>({
  key: 'account.ai-consent',
  endpointContract: 'setAiConsent:committed-response',
  decode(input) {
    const { version, accepted, owner } = asRecord(input)
    if (!isFilled(version) || typeof accepted !== 'boolean' || !isFilled(owner)) {
      throw new Error('Invalid AI consent intent.')
    }
    return { version, accepted, owner }
  },
  subject: ({ owner }) => owner,
  request: ({ version, accepted, owner }) => appApi.setAiConsent(version, accepted, owner),
  result(answer, { version, accepted }) {
    const isConfirmed =
      isRecord(answer) &&
      typeof answer.requiredVersion === 'string' &&
      answer.accepted === accepted &&
      (!accepted || answer.requiredVersion === version)
    if (!isConfirmed) throw new Error('Invalid AI consent acknowledgement.')
    return answer as AiConsent
  },
})

const isWindow = (startMs: unknown, endMs: unknown): boolean =>
  Number.isSafeInteger(startMs) &&
  Number.isSafeInteger(endMs) &&
  (startMs as number) >= 0 &&
  (endMs as number) > (startMs as number)
