import type { SystemSpeech } from './contract'

export const systemSpeech: SystemSpeech = {
  async speak({ text, language, onDone, onError }) {
    const utterance = new SpeechSynthesisUtterance(text)
    utterance.lang = language
    utterance.onend = () => onDone()
    utterance.onerror = ({ error }) =>
      error === 'canceled' || error === 'interrupted' ? onDone() : onError()
    speechSynthesis.speak(utterance)
  },
  stop: async () => globalThis.speechSynthesis?.cancel(),
}
