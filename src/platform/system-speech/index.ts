import type { Voice } from 'expo-speech'
import { prepareAudioSession } from '../audio/audioSession'
import type { SystemSpeech } from './contract'

// Most learners hear nothing but recordings, so the engine is loaded when it is first needed.
const engine = () => import('expo-speech')

export const systemSpeech: SystemSpeech = {
  async speak({ text, language, onDone, onError }) {
    const { getAvailableVoicesAsync, speak } = await engine()
    // Without a voice of that language the system would speak in its own, and report success.
    const [family = language] = language.split('-')
    const voices = (await getAvailableVoicesAsync()).filter(
      (voice) => voice.language.split('-')[0] === family,
    )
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

/**
 * Android also lists voices that aren't installed. Unless it is told which one to take, expo-speech 58
 * then falls back to the system's language, as it does for a language with a region.
 */
function onAndroid(language: string, voices: readonly Voice[]) {
  const worksOffline = ({ identifier }: Voice) => !identifier.endsWith('-network')
  return { language, voice: (voices.find(worksOffline) ?? voices[0])?.identifier }
}
