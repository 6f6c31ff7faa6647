import type { Voice } from 'expo-speech'
import { prepareAudioSession } from '../audio/audioSession'
import type { SystemSpeech } from './contract'

// Most learners hear nothing but recordings, so the engine is loaded when it is first needed.
const engine = () => import('expo-speech')

/** Recordings wait for the end of each attempt to speak. */
const LONGEST_START_MS = 5000

export const systemSpeech: SystemSpeech = {
  async speak({ text, language, onDone, onError }) {
    const { speak } = await engine()
    // Without a voice of that language the system would speak in its own, and report success.
    const [family = language] = language.split('-')
    const voices = (await loadVoices()).filter((voice) => voice.language.split('-')[0] === family)
    if (voices.length === 0) return onError()
    await prepareAudioSession()
    speak(text, {
      ...(process.env.EXPO_OS === 'android' ? onAndroid(family, voices) : { language }),
      rate: 1,
      onDone,
      onStopped: onDone,
      onError,
    })
  },
  stop: async () => (await engine()).stop(),
}

/** On Android 7 to 11, an engine that was shut down while it started never answers. */
async function loadVoices(): Promise<Voice[]> {
  const { getAvailableVoicesAsync } = await engine()
  const none = new Promise<Voice[]>((resolve) => setTimeout(resolve, LONGEST_START_MS, []))
  return Promise.race([getAvailableVoicesAsync(), none])
}

/**
 * Android also lists voices that aren't installed. Unless it is told which one to take, expo-speech 58
 * then falls back to the system's language, as it does for a language with a region.
 */
function onAndroid(language: string, voices: readonly Voice[]) {
  const worksOffline = ({ identifier }: Voice) => !identifier.endsWith('-network')
  return { language, voice: (voices.find(worksOffline) ?? voices[0])?.identifier }
}
