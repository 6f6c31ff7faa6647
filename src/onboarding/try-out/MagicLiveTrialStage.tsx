import { View } from 'react-native'
import { LearningPager } from '@/feed/pager/LearningPager'
import { useMeasuredSize } from '@/onboarding/shared/useMeasuredSize'
import { AppStatusBar } from '@/ui/AppStatusBar'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { TrialDock } from './TrialDock'
import { trialMeasures } from './trialMeasures'
import { TrialPage } from './TrialPage'
import { TrialWordCard } from './TrialWordCard'
import { useLiveTrial } from './useLiveTrial'
import type { LiveTrialInputs } from './useLiveTrial'

const STAGE = { assumed: { width: 390, height: 726 }, tooSmall: { width: 200, height: 300 } }

/** The feed's own pages on packaged clips: scroll to a word, swipe to another voice, tap the word. */
export function MagicLiveTrialStage(inputs: LiveTrialInputs) {
  const trial = useLiveTrial(inputs)
  const { size, onLayout } = useMeasuredSize(STAGE)
  const measures = trialMeasures(size.height)
  const { introClip, focusTakes, shownClip } = trial
  const isUnlocked = trial.beat === 'word-unlocked'
  const clipOf = (pageId: string) =>
    [introClip, ...focusTakes].find(({ id }) => id === pageId) ?? shownClip
  return (
    <View testID="magic-trial-stage" className="flex-1 bg-sheet">
      <AppStatusBar content={nativeVisualTokens.statusBar.canvas} />
      <ClipLightBackdrop value>
        <LearningPager
          {...trial.pager}
          finite
          enabled={!isUnlocked}
          // Measured here, since a low window has the feed drawn larger, and then made smaller.
          pageUnderlay={<View className="flex-1 bg-sheet" onLayout={onLayout} />}
          onEndReached={() => {}}
          renderPage={(pageId) => (
            <TrialPage trial={trial} clip={clipOf(pageId)} measures={measures} />
          )}
          // Inside the feed's column, which is narrower than a wide window.
          feedback={
            <>
              {isUnlocked && (
                <TrialWordCard
                  clip={shownClip}
                  locale={trial.locale}
                  bottom={measures.cardBottom}
                  onSpeak={trial.playAloud}
                  onClose={trial.closeCard}
                />
              )}
              <TrialDock
                beat={trial.beat}
                word={shownClip.targetWord}
                voices={focusTakes.length}
                locale={trial.locale}
                measures={measures}
                onContinue={trial.complete}
              />
            </>
          }
        />
      </ClipLightBackdrop>
    </View>
  )
}
