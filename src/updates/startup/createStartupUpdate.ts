import type { UpdateManifest } from '@/platform/updates/contract'
import { isUnreloadableUpdateError } from '@/updates/isUnreloadableUpdateError'
import { otaPolicy } from './otaPolicy'

export const CHECK_DEADLINE_MS = 3_000
export const DOWNLOAD_TIMEOUT_MS = 90_000
export const RELOAD_TIMEOUT_MS = 5_000

export type StartupUpdatePhase =
  | 'checking'
  | 'open'
  | 'downloading'
  | 'complete'
  | 'restarting'
  | 'restart_required'
  | 'offline'
  | 'failed'

type Manifest = UpdateManifest | null | undefined

export type StartupUpdateManifests = {
  running: Manifest
  available?: Manifest
  downloaded?: Manifest
}

/** Each function is asked again whenever its answer is needed. */
export type StartupUpdateOptions = {
  runtime: string
  /** 0 for the bundle that came with the installation. */
  runningRelease: number
  offline(): boolean
  canReload?(): boolean
  serverMinimum?(): number
  current(): StartupUpdateManifests
  check(): Promise<Manifest>
  download(): Promise<Manifest>
  /** On success it never completes in this run. */
  reload(): Promise<void>
  report(step: string, error: unknown): void
}

type OnPhase = (phase: StartupUpdatePhase) => void

export type StartupUpdate = ReturnType<typeof createStartupUpdate>

/** Replaces a running bundle that is too old. Once `isOwned` fails, no phase is reported any more. */
export function createStartupUpdate(options: StartupUpdateOptions) {
  const { runtime, offline, current } = options
  let attempting = false
  let downloadingSilently = false
  let restartArmed = false

  const canReload = () => options.canReload?.() ?? true
  const releaseOf = (manifest: Manifest) => otaPolicy(manifest, runtime)?.release ?? 0
  const runningRelease = () => Math.max(options.runningRelease, releaseOf(current().running))

  /** The highest minimum that anybody has named so far. */
  const requirement = (atLeast: number, learned?: Manifest) => {
    const { running, available, downloaded } = current()
    const minimums = [running, available, downloaded, learned].map(
      (manifest) => otaPolicy(manifest, runtime)?.minimum ?? 0,
    )
    return Math.max(0, atLeast, options.serverMinimum?.() ?? 0, ...minimums)
  }

  async function fetchRequired(required: number): Promise<void> {
    const fetched = await withDeadline('OTA download', DOWNLOAD_TIMEOUT_MS, options.download)
    if (
      Math.max(releaseOf(fetched), releaseOf(current().downloaded)) < requirement(required, fetched)
    ) {
      throw new Error('No downloaded update satisfies the required release.')
    }
  }

  async function update(
    setPhase: OnPhase,
    isOwned: () => boolean,
    requiredMinimum: number,
  ): Promise<void> {
    setPhase('checking')
    if (!isOwned()) return
    let required = requirement(requiredMinimum)
    if (!offline()) {
      // A slow update server must not hold the start up: what is known already decides then.
      const offered = await withDeadline('OTA check', CHECK_DEADLINE_MS, options.check).catch(
        () => undefined,
      )
      if (!isOwned()) return
      required = requirement(required, offered)
    }
    if (required <= runningRelease()) return setPhase('open')
    if (releaseOf(current().downloaded) < required) {
      if (offline()) return setPhase('offline')
      setPhase('downloading')
      await fetchRequired(required)
    }
    restartArmed = isOwned() && canReload()
    setPhase(restartArmed ? 'complete' : 'restart_required')
  }

  return {
    async attempt(
      onPhase: OnPhase,
      isOwned: () => boolean,
      { requiredMinimum = 0 } = {},
    ): Promise<void> {
      if (attempting) return
      attempting = true
      restartArmed = false
      const setPhase: OnPhase = (phase) => isOwned() && onPhase(phase)
      try {
        await update(setPhase, isOwned, requiredMinimum)
      } catch (error) {
        options.report('update', error)
        setPhase(offline() ? 'offline' : 'failed')
      } finally {
        attempting = false
      }
    },

    /** Whether a newer bundle now waits for the next launch. */
    async downloadSilently(): Promise<boolean> {
      if (attempting || downloadingSilently || offline()) return false
      downloadingSilently = true
      try {
        const offered = releaseOf(
          await withDeadline('Silent OTA check', CHECK_DEADLINE_MS, options.check),
        )
        if (offered <= runningRelease()) return false
        if (releaseOf(current().downloaded) < offered) {
          await withDeadline('Silent OTA download', DOWNLOAD_TIMEOUT_MS, options.download)
        }
        return true
      } catch {
        return false
      } finally {
        downloadingSilently = false
      }
    },

    /** At most once for each attempt that has ended as "complete". */
    async restart(onPhase: OnPhase, isOwned: () => boolean): Promise<void> {
      if (!restartArmed || !isOwned()) return
      restartArmed = false
      if (!canReload()) return onPhase('restart_required')
      onPhase('restarting')
      try {
        await withDeadline('OTA reload', RELOAD_TIMEOUT_MS, options.reload)
      } catch (error) {
        options.report('update', error)
        if (isOwned()) onPhase(isUnreloadableUpdateError(error) ? 'restart_required' : 'failed')
      }
    },
  }
}

/** The update client can't be stopped: a step that is too late goes on, and nobody hears of it. */
async function withDeadline<T>(
  label: string,
  deadlineMs: number,
  step: () => Promise<T>,
): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(
      () => reject(new Error(`${label} timed out after ${deadlineMs}ms`)),
      deadlineMs,
    )
  })
  try {
    return await Promise.race([step(), late])
  } finally {
    clearTimeout(timer)
  }
}
