/*
 * Draws the actions at the foot of the page that ends a batch of new words. The decision says
 * which actions there are and how much weight they have; the dock lays them out and reports the id
 * of the one pressed. Below them is a cue that can be pressed too, and that changes its words and
 * colour for a while when the host sets showsHint. The dock keeps no state.
 */
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { CourseAction } from '@/ui/CourseActionButton'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { LearnBatchPage, LearnBatchPageActionId } from '../learnBatchPage'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'

type BoundaryDockProps = {
  decision: LearnBatchPage
  /**
   * Holds for the actions alone. The footer can still be pressed, and calls onFooterPress.
   */
  disabled: boolean
  /** The learner has just tried to swipe on. */
  showsHint: boolean
  /**
   * Gets the id and not the rank, so the host needn't know whether an action stood first or
   * second.
   */
  onAction: (id: LearnBatchPageActionId) => void
  onFooterPress: () => void
}

/**
 * The secondary action has two possible places: with the weight soft it is a full button under the
 * primary one, with ghost_text a link above the tertiary. The cue is a polite live region, so a
 * screen reader can read out the hint when it takes the place of the usual text.
 */
export function BoundaryDock(props: BoundaryDockProps) {
  const { decision, disabled, showsHint, onAction, onFooterPress } = props
  const { primaryAction, secondaryAction, tertiaryAction } = decision
  // Builds the props that CourseAction and TextLink have in common. The testID holds rank and id,
  // so a test that looks for an action also checks its place.
  const button = (rank: string, { id, label }: { id: LearnBatchPageActionId; label: string }) => ({
    testID: `learn-boundary-${rank}-${id}`,
    label,
    disabled,
    onPress: () => onAction(id),
  })
  // The reviews may become known during a press, and move the buttons. With a key for each action, the
  // one that is pressed doesn't turn into the one that takes its place.
  return (
    <View testID="learn-boundary-dock" className="gap-2 px-5 pb-4 pt-2">
      <CourseAction
        key={primaryAction.id}
        {...button('primary', primaryAction)}
        tone={primaryAction.tone}
      />
      {secondaryAction?.weight === 'soft' && (
        <CourseAction
          key={secondaryAction.id}
          {...button('secondary', secondaryAction)}
          tone="secondary"
        />
      )}
      <View>
        {secondaryAction?.weight === 'ghost_text' && (
          <TextLink {...button('secondary', secondaryAction)} />
        )}
        {tertiaryAction && <TextLink {...button('tertiary', tertiaryAction)} />}
        <Pressable
          testID="learn-boundary-footer-trigger"
          role="button"
          aria-label={t('测试触底回弹')}
          onPress={onFooterPress}
          className="min-h-8 flex-row items-center justify-center gap-1"
        >
          <BrandIcon
            name="nav.chevron-up"
            size={nativeVisualTokens.iconSize.whisperIcon}
            className={showsHint ? 'text-action' : 'text-ink-quaternary'}
            aria-hidden
          />
          <Text
            testID="learn-boundary-footer-cue"
            aria-live="polite"
            typography="caption"
            weight={showsHint ? 'semibold' : 'regular'}
            className={showsHint ? 'text-action-text' : 'text-ink-tertiary'}
          >
            {showsHint ? t('已触底截停 · 请点上方按钮继续') : decision.footerCue}
          </Text>
        </Pressable>
      </View>
    </View>
  )
}

type TextLinkProps = { testID: string; label: string; disabled: boolean; onPress: () => void }

/**
 * The label is taken out, and the rest goes to Pressable as it is. There disabled stops the press,
 * aria-disabled tells assistive technology, and the opacity shows it. The minimum height keeps a
 * short line of text easy to hit.
 */
function TextLink({ label, ...link }: TextLinkProps) {
  return (
    <Pressable
      {...link}
      role="button"
      aria-label={label}
      aria-disabled={link.disabled}
      className="items-center justify-center"
      style={({ pressed }) => ({
        minHeight: LAYOUT.ghostLinkMinHeight,
        opacity: pressOpacity({ pressed, disabled: link.disabled }),
      })}
    >
      <Text typography="detail" weight="medium" className="text-ink-tertiary">
        {label}
      </Text>
    </Pressable>
  )
}
