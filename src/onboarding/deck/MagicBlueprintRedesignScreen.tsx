/*
 * Puts the plan deck on a page with its header, dots or receipt, a summary and a single main
 * button. The answers' level yields the cards, `usePlanDeck` yields the deck with its top index
 * and lifecycle, and the lifecycle then drives the wording, the live state and the button. User
 * actions go to the deck through `choose` and `claim`, not into local state. When the caller
 * refuses a claimed plan, the deck is told to reopen.
 */
import { useEffect, useMemo } from 'react'
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import type { MagicAnswers } from '@/onboarding/answers/magicAnswers'
import { triggerOnboardingFeedback } from '@/onboarding/feedback/onboardingFeedback'
import { editorialAccent } from '@/onboarding/shared/editorialFont'
import { SetupPage } from '@/onboarding/setup/SetupPage'
import { SetupTopBar } from '@/onboarding/setup/SetupTopBar'
import { setupVisuals } from '@/onboarding/setup/setupVisuals'
import { TopNavBackButton } from '@/onboarding/setup/TopNavBackButton'
import { CourseAction } from '@/ui/CourseActionButton'
import { Text } from '@/ui/Text'
import { blueprintDeckCards } from './blueprintDeckCards'
import { BLUEPRINT_REDESIGN_LAYOUT as LAYOUT } from './blueprintLayout'
import { ClaimReceipt, DeckDots } from './DeckIndicator'
import { DeckStage } from './DeckStage'
import { isClaiming } from './physics/deckWorld'
import type { DeckLifecycle } from './physics/deckWorld'
import type { DeckPreviewMode } from './PlanDeck'
import { courseLabel, PlanSummary } from './PlanSummary'
import { usePlanDeck } from './usePlanDeck'

export type MagicBlueprintRedesignScreenProps = {
  answers: MagicAnswers
  locale?: string
  /**
   * Any value but `interactive` keeps the cards from taking touches and playing clips; the dots
   * stay pressable.
   */
  previewMode?: DeckPreviewMode
  /** The learner has allowed reminders. */
  notificationsEnabled?: boolean
  /** The claimed plan couldn't be kept: the deck is open again. */
  isRefused?: boolean
  onBack: () => void
  /** Called once the deck is claimed, and on every press after that. */
  onContinue: () => void
}

const BACK_SCENE = 'Blueprint 返回'

/** The plan, as a deck of today's clips to leaf through and to claim. */
export function MagicBlueprintRedesignScreen({
  answers,
  locale = 'zh',
  previewMode = 'interactive',
  notificationsEnabled = true,
  isRefused = false,
  onBack,
  onContinue,
}: MagicBlueprintRedesignScreenProps) {
  const { level } = answers
  // Kept between renders so that the card objects stay identical and the memoised card surfaces
  // can skip work. Another level or locale builds a new list.
  const cards = useMemo(() => blueprintDeckCards(level, locale), [level, locale])
  // The hook is told only how many cards there are. Everything else about them stays here, tied to
  // the deck by index.
  const { deck, topIndex, lifecycle } = usePlanDeck({
    cardCount: cards.length,
    previewMode,
    onContinue,
  })
  // Acts when `isRefused` turns true, or when the deck is replaced while it is true. To reopen
  // after a second refusal, the flag has to go back to false in between.
  useEffect(() => {
    if (isRefused) deck.reopen()
  }, [deck, isRefused])
  // Defined by exclusion: every stage besides dealing and ready counts as taken, including the
  // time in which the claim is still under way. Header and receipt therefore change as soon as
  // claiming begins.
  const isTaken = lifecycle !== 'dealing' && lifecycle !== 'ready'
  // Stricter than not being taken: while the cards are still being dealt the dots are shown, but
  // touches and video are off.
  const isLive = previewMode === 'interactive' && lifecycle === 'ready'
  // Dots and receipt share a slot of fixed height, so swapping one for the other doesn't shift the
  // deck above.
  return (
    // A thrown card would make a browser's page wider.
    <View className="flex-1 overflow-hidden">
      <SetupPage testID="blueprint-redesign-cinema-pass">
        <BlueprintTopBar locale={locale} onBack={onBack} />
        <View className="min-h-0 flex-1 justify-center">
          <Header isTaken={isTaken} locale={locale} />
          <DeckStage {...{ deck, cards, topIndex, isLive, locale }} />
          <View
            className="z-10 mb-1 items-center justify-center"
            style={{ height: LAYOUT.indicatorSlotHeight }}
          >
            {isTaken ? (
              <ClaimReceipt course={courseLabel(level, locale)} locale={locale} />
            ) : (
              <DeckDots
                cards={cards}
                topIndex={topIndex}
                onChoose={(index) => deck.choose(index)}
              />
            )}
          </View>
        </View>
        <PlanSummary {...{ answers, notificationsEnabled, locale }} />
        <View style={{ paddingTop: LAYOUT.ctaPadTop, paddingBottom: setupVisuals.footerInset }}>
          <CourseAction
            testID="magic-blueprint-continue"
            label={actionLabel(lifecycle, locale)}
            disabled={isClaiming(lifecycle)}
            onPressInSound={() => triggerOnboardingFeedback('commit', '领取今日牌组 CTA')}
            onPress={() => deck.claim()}
          />
        </View>
      </SetupPage>
    </View>
  )
}

function BlueprintTopBar({ locale, onBack }: { locale: string; onBack: () => void }) {
  return (
    <SetupTopBar progress={1}>
      <TopNavBackButton
        testID="blueprint-back"
        scene={BACK_SCENE}
        locale={locale}
        onPress={onBack}
      />
    </SetupTopBar>
  )
}

/**
 * The same three pieces of text and one colour change together when the deck is taken, so the
 * layout stays as it was.
 */
function Header({ isTaken, locale }: { isTaken: boolean; locale: string }) {
  const copy = (english: string, chinese: string) => pickCopy(locale, english, chinese)
  // The title is split because its end has a style of its own: “Start with ” is plain and “these 5
  // clips” is accented. The space at the end of the English prefix separates them; the Chinese
  // needs none.
  const [eyebrow, prefix, accent] = isTaken
    ? [
        copy('ADDED TO TODAY', '已加入今日学习'),
        copy('Today’s 5 clips are ', '今天这 5 句'),
        copy('ready', '已就位'),
      ]
    : [
        copy('PICKED FOR YOU', '按你的目标挑好啦'),
        copy('Start with ', '今天先学'),
        copy('these 5 clips', '这 5 句'),
      ]
  // Colours the eyebrow and the accented words alike: the action tone before the claim, the known
  // tone after it.
  const color = isTaken ? 'text-known-text' : 'text-action-text'
  return (
    <View className="items-center gap-0.5" style={{ marginTop: LAYOUT.headerMarginTop }}>
      <Text
        testID="blueprint-stage-eyebrow"
        typography="caption"
        weight="bold"
        className={color}
        style={{ letterSpacing: LAYOUT.eyebrowTracking }}
      >
        {eyebrow}
      </Text>
      <Text
        role="heading"
        typography="heading"
        weight="bold"
        numberOfLines={1}
        style={{ letterSpacing: LAYOUT.heroTitleTracking }}
      >
        {prefix}
        <Text typography="heading" weight="bold" className={color} style={editorialAccent(locale)}>
          {accent}
        </Text>
      </Text>
    </View>
  )
}

/**
 * Follows the three phases of the button: start, adding, continue. During the middle one the
 * screen also disables it, so a second press can't claim again.
 */
function actionLabel(lifecycle: DeckLifecycle, locale: string): string {
  // Tested first, so a claimed deck gets its own label whatever `isClaiming` answers for that
  // stage.
  if (lifecycle === 'claimed') return pickCopy(locale, 'Continue', '继续下一步')
  if (isClaiming(lifecycle)) return pickCopy(locale, 'Adding to today…', '正在加入今日学习…')
  // Covers dealing as well as ready, so the label doesn't change when the cards have settled.
  return pickCopy(locale, 'Start today’s clips', '开始今天的学习')
}
