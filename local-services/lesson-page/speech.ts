import { createContext, useContext, useEffect, useState, useSyncExternalStore } from 'react'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { returnMediaElement, takeMediaElement } from '@/platform/clip-surface/browser/mediaElements'
import { useActive, useHost, type Host } from './host'

type Speech = ReturnType<typeof createSpeech>

export const SpeechContext = createContext<Speech | null>(null)

/** The sounds of one card. They end with it, and when the learner looks away. */
export function useCardSpeech(cardId: string): Speech {
  const host = useHost()
  const active = useActive()
  const [speech] = useState(() => createSpeech(host, cardId))
  useEffect(() => (active ? speech.stop : undefined), [speech, active])
  return speech
}

export function useSpeech() {
  const { speak, subscribe, getSnapshot } = useContext(SpeechContext)!
  return { speak, ...useSyncExternalStore(subscribe, getSnapshot) }
}

function createSpeech(host: Host, cardId: string) {
  const store = createSnapshotStore<{ speakingId?: string; failed: boolean }>({ failed: false })
  let current: { materialId: string; audio?: HTMLMediaElement } | undefined

  function stop(): void {
    if (!current) return
    const { materialId, audio } = current
    if (audio) audio.pause()
    else host.request('audio', { cardId, materialId, action: 'stop' }).catch(() => {})
    current = undefined
    store.update({ speakingId: undefined })
  }

  async function speak(materialId: string): Promise<void> {
    current?.audio?.pause()
    const turn: NonNullable<typeof current> = (current = { materialId })
    store.update({ speakingId: materialId, failed: false })
    let failed = false
    try {
      // A phone plays it and answers at its end. In a browser the answer is an address.
      const { uri } = await host.request<{ uri?: string }>('audio', { cardId, materialId })
      if (uri && current === turn) await playToEnd(uri, (turn.audio = takeMediaElement()))
    } catch (error) {
      // Safari refuses the sound of the first card, which comes before any press in this page.
      failed = !(error instanceof DOMException && error.name === 'NotAllowedError')
    }
    if (current !== turn) return
    current = undefined
    store.update({ speakingId: undefined, failed })
  }

  return { ...store, speak, stop }
}

async function playToEnd(uri: string, audio: HTMLVideoElement): Promise<void> {
  try {
    await new Promise((resolve, reject) => {
      audio.addEventListener('pause', resolve, { once: true }) // also comes at the end
      audio.addEventListener('error', reject, { once: true })
      audio.src = uri
      audio.play().catch(reject)
    })
  } finally {
    returnMediaElement(audio)
  }
}
