import { useEffect, useEffectEvent, useSyncExternalStore } from 'react'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import { isStartupReleased, subscribeStartup } from '@/ui/startup/startup'
import type { NativeUpdateDialogProps } from './NativeUpdateDialog'
import { isSuppressedUpdatePromptRoute } from './nativeUpdatePolicy'
import {
  closeManualSoftUpdateDialog,
  currentNativeUpdateDecision,
  currentOtaUpdateDecision,
  dismissSoftUpdate,
  markSoftUpdateSessionPrompted,
} from './nativeUpdateStore'
import { updateActionLabel } from './updateActionLabel'
import { resolveLocalizedUpdateCopy } from './updateCopy'
import { updatesByReload } from './updatesByReload'
import { useNativeUpdate } from './useNativeUpdate'
import { useUpdateLink } from './useUpdateLink'

const PROMPT_DELAY_MS = 800

/**
 * The dialog that offers a new version, or null. It comes by itself once in a run of the
 * application, and whenever the learner asks for it in the settings.
 */
export function useNativeUpdatePrompt(
  routeSegments: readonly string[],
): NativeUpdateDialogProps | null {
  const snapshot = useNativeUpdate()
  const language = useInterfaceLanguage()
  const link = useUpdateLink()
  // Under the start-up picture nobody would see it, and it would still get the touches.
  const isVisible = useSyncExternalStore(subscribeStartup, isStartupReleased, isStartupReleased)
  const { manualDialogOpen, sessionPrompted, promptOpen } = snapshot

  const isBlocked = currentOtaUpdateDecision(snapshot).kind === 't1_blocking'
  const offered = isBlocked ? null : softDecision(currentNativeUpdateDecision(snapshot))
  const mayPrompt =
    offered !== null &&
    !manualDialogOpen &&
    !sessionPrompted &&
    !isSuppressedUpdatePromptRoute(routeSegments)
  const prompt = useEffectEvent(() => {
    markSoftUpdateSessionPrompted()
    link.reset()
  })
  useEffect(() => {
    if (!mayPrompt) return
    const timer = setTimeout(() => prompt(), PROMPT_DELAY_MS)
    return () => clearTimeout(timer)
  }, [mayPrompt])

  const requested = manualDialogOpen
    ? softDecision(currentNativeUpdateDecision(snapshot, { ignoreCooldown: true }))
    : null
  const shown = requested ?? (promptOpen ? offered : null)
  if (!shown || !isVisible) return null

  const { targetVersion, updateUrl, dismissKey } = shown
  return {
    targetVersion,
    releaseNotes: resolveLocalizedUpdateCopy(shown.releaseNotes, language),
    updateText: t(updatesByReload ? '重新加载' : '前往更新'),
    updateLabel: updateActionLabel(snapshot.platform, updateUrl),
    hasUpdateUrl: updatesByReload || updateUrl !== '',
    link: link.status,
    async onUpdate() {
      // The page may still come in the old version. Then the offer must not be there again at once.
      if (updatesByReload) await dismissSoftUpdate(dismissKey)
      await link.open(updateUrl)
    },
    onCopyLink: () => void link.copy(updateUrl),
    onDismiss() {
      link.reset()
      if (manualDialogOpen) closeManualSoftUpdateDialog()
      else void dismissSoftUpdate(dismissKey)
    },
  }
}

const softDecision = (decision: ReturnType<typeof currentNativeUpdateDecision>) =>
  decision.kind === 'soft' ? decision : null
