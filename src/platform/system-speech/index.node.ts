import type { SystemSpeech, Utterance } from './contract'

/** What is being said now. A test plays the engine: it ends an utterance, or lets it fail. */
export const spokenUtterances: Utterance[] = []

export const systemSpeech: SystemSpeech = {
  speak: async (utterance) => void spokenUtterances.push(utterance),
  async stop() {
    for (const { onDone } of spokenUtterances.splice(0)) onDone()
  },
}
