import { appEnvironment } from '@/config/appEnvironment'
import { canPreferLazyPronunciation } from './lazyPronunciationEligibility'
import { cachedLazyPronunciation, resolveLazyPronunciation } from './lazyPronunciations'
import { packagedRecording } from './packagedSpeech'
import { packagedSpeechTable } from './packagedSpeechTable.generated'
import { cachedPronunciation, fetchPronunciation } from './pronunciationIndexes'
import { isOnDevice, speechFile } from './speechFile'
import type { SpeechRecording } from './speechRecording'
import type { SpeechRequest } from './speechRequest'
import { cachedRemoteAsset, remoteAsset } from './speechWordIndex'

/** The one failure of speech, as the translator knows it. */
export const SPEECH_UNAVAILABLE = '发音暂不可用，请重试'
const DOWNLOAD_BUDGET_MS = 30_000
const STORED_SPEECH_WAIT_MS = 1500

/** The address of a verified file that speaks the request. A recording that is given is taken. */
export async function speechSource(
  request: SpeechRequest,
  known?: SpeechRecording,
  onRecording?: (recording: SpeechRecording) => void,
): Promise<string> {
  const recording = known ?? required(await findRecording(request))
  onRecording?.(recording)
  return speechFile(recording, {
    extension: 'mp3',
    url: `${appEnvironment.mediaWorkerBaseUrl}/v1/tts/${recording.digest}`,
    budgetMs: DOWNLOAD_BUDGET_MS,
    persist: Boolean(request.persist || request.courseLessonId),
  })
}

export async function preloadSpeech(request: SpeechRequest): Promise<void> {
  await speechSource(request)
}

/** The recording that is known without waiting for the network. Throws when there is none. */
export const speechAsset = (request: SpeechRequest): SpeechRecording =>
  required(knownRecording(request))

export function knownRecording(request: SpeechRequest): SpeechRecording | undefined {
  if (request.standard) return cachedPronunciation(request)
  const lazy = cachedLazyPronunciation(request)
  // Signed-in learners get the server's newest voice, even where an index has an older recording.
  if (lazy || canPreferLazyPronunciation(request)) return lazy
  return cachedPronunciation(request) ?? wordRecording(request)
}

async function findRecording(request: SpeechRequest): Promise<SpeechRecording | undefined> {
  if (request.standard) return knownRecording(request) ?? fetchPronunciation(request)
  if (!canPreferLazyPronunciation(request)) {
    return (
      knownRecording(request) ??
      (await fetchRecording(request)) ??
      resolveLazyPronunciation(request)
    )
  }
  const resolving = resolveLazyPronunciation(request)
  if (request.lazyOnly) return resolving
  if (await isLate(resolving)) {
    const stored = storedRecording(request)
    if (stored && isOnDevice(stored)) return stored
  }
  return (await resolving) ?? storedRecording(request) ?? fetchRecording(request)
}

/** Whether the server takes longer than a recording on the device should wait for it. */
function isLate(resolving: Promise<unknown>): Promise<boolean> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(true), STORED_SPEECH_WAIT_MS)
    void resolving.then(() => {
      clearTimeout(timer)
      resolve(false)
    })
  })
}

const storedRecording = (request: SpeechRequest) =>
  cachedPronunciation(request, { revalidate: false }) ?? wordRecording(request)

const wordRecording = (request: SpeechRequest) =>
  packagedRecording(packagedSpeechTable, request) ?? cachedRemoteAsset(request)

const fetchRecording = async (request: SpeechRequest) =>
  (await fetchPronunciation(request)) ?? remoteAsset(request)

function required(recording: SpeechRecording | undefined): SpeechRecording {
  if (!recording) throw new Error(SPEECH_UNAVAILABLE)
  return recording
}
