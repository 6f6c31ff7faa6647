import { errorText } from '@/lib/errors/errorText'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugFail } from '@/lib/telemetry/debugLog'
import { splash } from '@/platform/splash'

const store = createSnapshotStore({ released: false })
let hiding: Promise<void> | undefined

// The native picture stays until ours stands at the same place, so that the learner sees one.
splash.hold().catch((error) => reportSplash('native splash hold failed', error))

export const isStartupReleased = (): boolean => store.getSnapshot().released
export const subscribeStartup = store.subscribe

export async function whenStartupReleased(): Promise<void> {
  if (isStartupReleased()) return
  await new Promise<void>((resolve) => {
    const unsubscribe = subscribeStartup(() => {
      unsubscribe()
      resolve()
    })
  })
}

/** Takes the start-up picture away, for the rest of the process: the first screen is there. */
export function releaseStartup(): void {
  store.update({ released: true })
  hideNativeSplash()
}

/** A failed hide is tried again at the next occasion; a successful one is never repeated. */
export function hideNativeSplash(): void {
  hiding ??= splash.hide().catch((error) => {
    hiding = undefined
    reportSplash('native splash release failed', error)
  })
}

function reportSplash(event: string, error: unknown): void {
  debugFail('startup', event, { reason: errorText(error) })
}
