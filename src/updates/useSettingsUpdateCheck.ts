import { useRef, useState, useSyncExternalStore } from 'react'
import { appVersion } from '@/config/buildIdentity'
import { t } from '@/i18n/translator'
import { flushMonitoring } from '@/lib/telemetry/monitoring'
import { updates } from '@/platform/updates'
import { startupReloadScreen } from '@/ui/startup/startupArtwork'
import { isUnreloadableUpdateError } from './isUnreloadableUpdateError'
import type { NativeUpdatePolicy } from './parseUpdatePolicy'
import { formatBuildLabel } from './updateVersions'
import {
  isNativeUpdateAvailable,
  openSoftUpdateDialogFromSettings,
  refreshNativeUpdate,
} from './nativeUpdateStore'
import { useNativeUpdate } from './useNativeUpdate'

/** What the settings say about the version, and what a press there does. */
export type SettingsUpdateStatus = {
  value: string
  tone: 'default' | 'highlight' | 'ready'
  busy: boolean
  error: string | null
  onPress: () => void
  onRetry: () => void
}

type Activity = 'idle' | 'checking' | 'restarting'
type Failure = 'unavailable' | 'needs-new-launch'

/** Undefined in a build that nobody updates. */
export function useSettingsUpdateCheck(): SettingsUpdateStatus | undefined {
  const snapshot = useNativeUpdate()
  const script = useSyncExternalStore(updates.subscribe, updates.getState, updates.getState)
  const [failure, setFailure] = useState<Failure | null>(null)
  const { activity, run } = useActivity()

  const check = () =>
    run('checking', async () => {
      setFailure(null)
      if (!(await checkEverything())) setFailure('unavailable')
    })
  const restart = () => {
    if (updates.isEmergencyLaunch) return setFailure('needs-new-launch')
    run('restarting', async () => {
      try {
        await flushMonitoring(2000)
        await updates.reload(startupReloadScreen)
      } catch (error) {
        setFailure(isUnreloadableUpdateError(error) ? 'needs-new-launch' : 'unavailable')
      }
    })
  }

  if (!snapshot.platform) return undefined
  const status = { busy: false, error: failure && failureText(failure), onRetry: check }
  if (activity !== 'idle') {
    const value = activity === 'restarting' ? t('正在重启…') : t('正在检查…')
    return { ...status, value, tone: 'default', busy: true, error: null, onPress: () => {} }
  }
  const version = isNativeUpdateAvailable(snapshot) ? latestLabel(snapshot.policy) : ''
  if (version) {
    const onPress = () => {
      setFailure(null)
      openSoftUpdateDialogFromSettings()
    }
    return { ...status, value: t('发现新版 {{version}}', { version }), tone: 'highlight', onPress }
  }
  if (updates.enabled && script.isPending) {
    return { ...status, value: t('新内容已就绪'), tone: 'ready', onPress: restart }
  }
  const value = [appVersion, !failure && t('已是最新')].filter(Boolean).join(' · ')
  return { ...status, value, tone: 'default', onPress: check }
}

/** One thing at a time, also when a second press comes before the first one is drawn. */
function useActivity() {
  const [activity, setActivity] = useState<Activity>('idle')
  const isRunning = useRef(false)
  const run = (next: Activity, work: () => Promise<void>) => {
    if (isRunning.current) return
    isRunning.current = true
    setActivity(next)
    void work().finally(() => {
      isRunning.current = false
      setActivity('idle')
    })
  }
  return { activity, run }
}

/** False when nothing could be asked. What is found shows in the stores. */
async function checkEverything(): Promise<boolean> {
  const { ok } = await refreshNativeUpdate()
  if (!updates.enabled) return ok
  try {
    if (await updates.check()) await updates.fetch()
    return true
  } catch {
    return ok
  }
}

function latestLabel(policy: NativeUpdatePolicy | undefined): string {
  if (!policy) return ''
  const { latestVersion, latestNativeBuild, minNativeBuild } = policy
  return formatBuildLabel(latestVersion, Math.max(latestNativeBuild, minNativeBuild))
}

const failureText = (failure: Failure): string =>
  failure === 'unavailable'
    ? t('暂时无法检查更新，请确认网络连接后重试。')
    : t('更新已下载完成，请关闭应用后重新打开。')
