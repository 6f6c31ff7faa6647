/*
 * Holds the children back while a startup update runs and mounts them once its phase is "open".
 * The run reports phases into React state, while the download progress comes separately from the
 * update client; both meet in the overlay, whose buttons call back into the run.
 */
import { useEffect, useRef, useState, useSyncExternalStore, type ReactNode } from 'react'
import { exitApp } from '@/platform/app-exit'
import { updates } from '@/platform/updates'
import { StartupSurface } from '@/ui/startup/StartupSurface'
import type { StartupUpdatePhase } from './createStartupUpdate'
import { startStartupUpdate, type UpdateTrack } from './startStartupUpdate'
import { StartupUpdateScreen } from './StartupUpdateScreen'

/** Replaces the application until the running bundle is recent enough. */
export function ConnectedStartupUpdate({
  channel,
  runtime,
  children,
}: UpdateTrack & { children?: ReactNode }) {
  const [phase, setPhase] = useState<StartupUpdatePhase>('checking')
  const progress = useSyncExternalStore(updates.subscribe, downloadPercent)
  // Lets the buttons reach the current run; it is null until the effect has started one.
  const update = useRef<ReturnType<typeof startStartupUpdate>>(null)
  useEffect(() => {
    update.current = startStartupUpdate({ channel, runtime }, setPhase)
    // A new channel or runtime stops the old run before the next starts.
    return update.current.stop
  }, [channel, runtime])

  if (phase === 'open') return <StartupSurface>{children}</StartupSurface>
  return (
    <StartupSurface
      overlay={
        <StartupUpdateScreen
          phase={phase}
          progress={progress}
          onRetry={() => update.current?.retry()}
          onRestart={() => update.current?.restart()}
          onClose={exitApp}
        />
      }
    />
  )
}

/** Never 100: that is kept for a download that has been found good. */
function downloadPercent(): number {
  const { downloadProgress } = updates.getState()
  // 0.42 gives 42, and a progress that isn't a finite number gives 0.
  return Number.isFinite(downloadProgress)
    ? Math.min(Math.max(Math.round(downloadProgress * 100), 0), 99)
    : 0
}
