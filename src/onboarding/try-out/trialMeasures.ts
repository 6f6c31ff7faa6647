import { CLIP_MEDIA_PRESENTATION as MEDIA } from '@/ui/clip-geometry/clipPresentation'
import { LIVE_TRIAL_LAYOUT as LAYOUT } from './liveTrialLayout'

export type TrialMeasures = ReturnType<typeof trialMeasures>

const ROOMY_HEIGHT = 720
/** On a low stage the subtitle fits only if it gets this much from the gaps above and below it. */
const SQUEEZE = 14
const CARD_GAP = 8

/** How the room under the video is shared out on a stage of this height. */
export function trialMeasures(stageHeight: number) {
  const videoBottom = Math.round(
    stageHeight * (MEDIA.foregroundTopRatio + MEDIA.foregroundHeightRatio),
  )
  const isLow = stageHeight < ROOMY_HEIGHT
  const squeeze = isLow ? SQUEEZE : 0
  return {
    subtitleTop: videoBottom + LAYOUT.actionBarClearance - squeeze,
    quietInset: LAYOUT.quietBottomInset - squeeze,
    hintTier: isLow ? 1 : 0,
    dockHeight: LAYOUT.bottomDockHeight - squeeze,
    dockPadding: LAYOUT.bottomSafePad - squeeze,
    // On a tall stage the card would otherwise cut through the row of actions.
    cardBottom: Math.max(LAYOUT.unlockedCardBottom, stageHeight - videoBottom + CARD_GAP),
  }
}
