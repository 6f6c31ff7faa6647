import { otaReleaseNumber } from '@/config/buildIdentity'
import { debugFail } from '@/lib/telemetry/debugLog'
import { captureFault, flushMonitoring } from '@/lib/telemetry/monitoring'
import { network } from '@/platform/network'
import type { NetworkReport } from '@/platform/network/contract'
import { updates } from '@/platform/updates'
import { startupReloadScreen } from '@/ui/startup/startupArtwork'
import { currentOtaUpdateDecision, subscribeNativeUpdate } from '@/updates/nativeUpdateStore'
import { createStartupUpdate, type StartupUpdatePhase } from './createStartupUpdate'

export type UpdateTrack = { channel: string; runtime: string }

const FLUSH_MS = 2_000

/** Runs the update at start-up, and again whenever the server's policy or the network calls for it. */
export function startStartupUpdate(
  { channel, runtime }: UpdateTrack,
  onPhase: (phase: StartupUpdatePhase) => void,
) {
  let running = true
  let phase: StartupUpdatePhase = 'checking'
  /** Unknown until the system has reported. */
  let connected: boolean | undefined
  let attemptedMinimum = 0
  let silentTarget = 0

  const isOwned = () => running
  const offline = () => connected === false
  const machine = createStartupUpdate({
    runtime,
    runningRelease: otaReleaseNumber,
    offline,
    serverMinimum,
    canReload: () => !updates.isEmergencyLaunch,
    current() {
      const { available, downloaded, isPending } = updates.getState()
      return {
        running: updates.manifest,
        available,
        downloaded: isPending ? downloaded : undefined,
      }
    },
    check: () => updates.check(),
    download: () => updates.fetch(),
    async reload() {
      await flushMonitoring(FLUSH_MS)
      await updates.reload(startupReloadScreen)
    },
    report(step, error) {
      debugFail('startup', 'startup_update_failed', { step, error })
      if (offline()) return
      const fingerprint = ['startup', 'startup_update_failed', step]
      captureFault({
        domain: 'startup',
        code: `startup_update_${step}_failed`,
        error,
        fingerprint,
        tags: { step, channel },
      })
    },
  })

  function setPhase(next: StartupUpdatePhase): void {
    phase = next
    onPhase(next)
  }

  async function attempt(): Promise<void> {
    attemptedMinimum = serverMinimum()
    await machine.attempt(setPhase, isOwned, { requiredMinimum: attemptedMinimum })
    if (phase !== 'open') return
    // What the server has named meanwhile counted as well.
    attemptedMinimum = serverMinimum()
    followPolicy()
  }

  function followPolicy(): void {
    if (!running || phase !== 'open') return
    const decision = currentOtaUpdateDecision()
    // Once for each minimum. The policy counts the installed bundle as release 0 whatever its
    // manifest says, so it may go on demanding what the machine has found to be met.
    if (serverMinimum() > attemptedMinimum) {
      void attempt()
    } else if (
      decision.kind === 't0_silent' &&
      !offline() &&
      silentTarget < decision.targetRelease
    ) {
      silentTarget = decision.targetRelease
      void machine.downloadSilently()
    }
  }

  function followNetwork({ isConnected }: NetworkReport): void {
    connected = isConnected
    if (running && phase === 'offline' && connected) void attempt()
    else followPolicy()
  }

  const stops = [network.subscribe(followNetwork), subscribeNativeUpdate(followPolicy)]
  network.current().then(
    (report) => connected === undefined && followNetwork(report),
    () => {}, // counts as connected, as before any report
  )
  void attempt()

  return {
    retry: () => void attempt(),
    restart: () => void machine.restart(setPhase, isOwned),
    stop() {
      running = false
      stops.forEach((stop) => stop())
    },
  }
}

function serverMinimum(): number {
  const decision = currentOtaUpdateDecision()
  return decision.kind === 't1_blocking' ? decision.minRelease : 0
}
