import type { SystemSpeech } from './contract'

// Most learners hear nothing but recordings, so the engine is loaded when it is first needed.
const engine = () => import('expo-speech')

export const systemSpeech: SystemSpeech = {
  speak: async ({ text, language, onDone, onError }) =>
    (await engine()).speak(text, { language, rate: 1, onDone, onStopped: onDone, onError }),
  stop: async () => (await engine()).stop(),
}
