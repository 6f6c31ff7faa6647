/*
 * Decides on each render, from the update store's snapshot, whether the application or a blocking
 * update screen is shown. The gate also starts the heartbeat when it mounts. The forced screen
 * takes its texts and address from the decision, the checking state from the store and the link's
 * status from its own hook, and hands presses back to the latter two.
 */
import { useEffect, type ReactNode } from 'react'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import { StartupSurface } from '@/ui/startup/StartupSurface'
import type { ForcedNativeUpdate } from './parseUpdatePolicy'
import {
  currentNativeUpdateDecision,
  refreshNativeUpdate,
  startNativeUpdateHeartbeat,
} from './nativeUpdateStore'
import { NativeUpdateScreen } from './NativeUpdateScreen'
import { updateActionLabel } from './updateActionLabel'
import { resolveLocalizedUpdateCopy } from './updateCopy'
import { updatesByReload } from './updatesByReload'
import { useNativeUpdate } from './useNativeUpdate'
import { useUpdateLink } from './useUpdateLink'

/** Replaces the application while the server no longer works with the installed version. */
export function NativeForceUpdateGate({ children }: { children?: ReactNode }) {
  // The start function is the effect itself, so a function it returns is run as the cleanup when
  // the gate unmounts.
  useEffect(startNativeUpdateHeartbeat, [])
  const decision = currentNativeUpdateDecision(useNativeUpdate())
  // Under a forced update the children aren't rendered at all. They unmount, lose their local
  // state and mount anew once the decision changes.
  if (decision.kind !== 'force') return children
  return <StartupSurface overlay={<ForcedUpdate {...decision} />} />
}

/**
 * The description falls from the force message to the release notes, and then to the screen's own
 * text. A reload needs no address, so there the update button shows even when `updateUrl` is
 * empty.
 */
function ForcedUpdate({ forceMessage, releaseNotes, updateUrl }: ForcedNativeUpdate) {
  const { platform, checking } = useNativeUpdate()
  const language = useInterfaceLanguage()
  const link = useUpdateLink()
  return (
    <NativeUpdateScreen
      description={
        // The server's words tell of a package to install.
        updatesByReload
          ? t('当前版本已停止支持，请重新加载以使用最新版。如果再次看到此提示，请稍后再试。')
          : (resolveLocalizedUpdateCopy(forceMessage, language) ??
            resolveLocalizedUpdateCopy(releaseNotes, language))
      }
      updateLabel={updateActionLabel(platform, updateUrl)}
      hasUpdateUrl={updatesByReload || updateUrl !== ''}
      link={link.status}
      rechecking={checking}
      onUpdate={() => void link.open(updateUrl)}
      onCopyLink={() => void link.copy(updateUrl)}
      onRecheck={() => {
        // The check isn't awaited here: its progress returns through `checking`, its outcome
        // through the gate's decision.
        link.reset()
        void refreshNativeUpdate()
      }}
    />
  )
}
