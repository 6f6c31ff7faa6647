import type { SystemSpeech } from './contract'

// Most learners hear nothing but recordings, so the engine is loaded when it is first needed.
const engine = () => import('expo-speech')

export const systemSpeech: SystemSpeech = {
  async speak({ text, language, onDone, onError }) {
    const { getAvailableVoicesAsync, speak } = await engine()
    // Without a voice of that language the system would speak in its own, and report success.
    const [family = language] = language.split('-')
    const voices = await getAvailableVoicesAsync()
    if (!voices.some((voice) => voice.language.split('-')[0] === family)) return onError()
    speak(text, {
      // expo-speech 58 takes no region on Android, and then falls back to the system's language.
      language: process.env.EXPO_OS === 'android' ? family : language,
      rate: 1,
      onDone,
      onStopped: onDone,
      onError,
    })
  },
  stop: async () => (await engine()).stop(),
}
