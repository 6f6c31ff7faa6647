/*
 * Shows one stage as a selectable card with an optional picture band, a title, a details chip, and
 * either a progress bar or plain counts. The whole card selects the stage through a press area
 * laid beneath the content, while the chip and the jump link lie above it and take their own
 * presses. A stage that requires confirmation gets the counts and the jump link in place of
 * progress. The only state is whether the card's own press area is held down.
 */
import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { SquareArtwork } from '../artwork/SquareArtwork'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { isStageComplete, type CourseStage } from '../model/courseStageGroups'
import { StageGround } from './StageGround'
import { stageCounts, stageProgress } from './stageTexts'

type StageCardProps = {
  stage: CourseStage
  selected: boolean
  /**
   * Called by the card's press area and by the jump link alike; the card doesn't tell its caller
   * which of them was used.
   */
  onSelect: () => void
  onDetails: () => void
}

const { selector } = COURSE_PATH_LAYOUT
/** So that the bar isn't empty after the first of many lessons. */
const LEAST_PERCENT = 6

/** The press area lies under the content: a button can't hold the two others in a browser. */
export function StageCard({ stage, selected, onSelect, onDetails }: StageCardProps) {
  // Kept in state because the press area is a sibling of the content and not its parent: its own
  // pressed style couldn't dim the text and the picture. The flag sets the opacity of the outer
  // view instead. The chip and the jump link don't touch it and dim only themselves.
  const [pressed, setPressed] = useState(false)
  const { id, title, artwork, requiresConfirmation: isJump } = stage
  // Also keeps a stage with no courses away from `Progress`, which divides by `courseCount` and
  // gives it as the bar's maximum.
  const showsProgress = !isJump && stage.courseCount > 0
  // The press area must stay the first child, since later siblings are drawn over it. The layers
  // above let touches through to it with `pointer-events-none`, or with `box-none` where they hold
  // a button of their own. A new wrapper without either would make its part of the card dead to
  // presses. The picture band is left out once the stage is complete.
  return (
    <View
      className={cn(
        'overflow-hidden bg-canvas',
        selected ? 'border-2 border-action' : 'border border-card-rim',
      )}
      style={{ borderRadius: selector.radius, opacity: pressOpacity({ pressed }) }}
    >
      <Pressable
        testID={`course-level-${id}`}
        role="button"
        aria-label={`${title} · ${showsProgress ? stageProgress(stage) : stageCounts(stage)}`}
        {...toggledState(selected)}
        onPress={onSelect}
        onPressIn={() => setPressed(true)}
        onPressOut={() => setPressed(false)}
        className="absolute inset-0"
        style={{ borderRadius: selector.radius, outlineOffset: -2 }}
      />
      {artwork !== undefined && !isStageComplete(stage) && (
        <PictureBand stage={stage} artwork={artwork} />
      )}
      <View
        className="pointer-events-box-none"
        style={{ paddingHorizontal: selector.cardInset, paddingVertical: selector.listInset }}
      >
        <View className="pointer-events-box-none flex-row items-center gap-2">
          <View className="pointer-events-none flex-1">
            <Text typography="subheading" weight="bold">
              {title}
            </Text>
          </View>
          <DetailsChip stage={stage} onPress={onDetails} />
        </View>
        <View className="pointer-events-none">
          {showsProgress ? (
            <Progress stage={stage} />
          ) : (
            <Text typography="detail" className="text-ink-secondary">
              {stageCounts(stage)}
            </Text>
          )}
        </View>
        {isJump && (
          <Pressable
            testID={`course-stage-jump-${id}`}
            role="button"
            aria-label={t('跳级到{{stage}}', { stage: title })}
            onPress={onSelect}
            className="min-h-11 justify-center self-start active:opacity-50"
          >
            <Text typography="title" weight="bold" className="text-learning">
              {t('跳级到这里')}
            </Text>
          </Pressable>
        )}
      </View>
    </View>
  )
}

/**
 * Sets the example phrase at the top left and the picture at the bottom right, over the ground.
 * Without an example an empty view takes the phrase's place, because `justify-between` would put a
 * lone picture at the left.
 */
function PictureBand({ stage, artwork }: { stage: CourseStage; artwork: number }) {
  // A stage that requires confirmation gets the neutral colours, for the band and its ground
  // together.
  const tinted = !stage.requiresConfirmation
  const inset = selector.artworkInset
  // There is padding at the sides and the top but none at the bottom, so that the picture stands
  // on the band's lower edge. `overflow-hidden` cuts off the part of the ground that is sunk below
  // it.
  return (
    <View
      className={cn(
        'pointer-events-none flex-row items-end justify-between overflow-hidden',
        tinted ? 'bg-action-soft' : 'bg-sheet',
      )}
      style={{ minHeight: selector.artworkHeight, paddingHorizontal: inset, paddingTop: inset }}
    >
      <StageGround
        width={selector.artworkGroundWidth}
        height={selector.artworkGroundHeight}
        right={inset}
        sunk={selector.artworkGroundOffset}
        tinted={tinted}
      />
      {stage.example ? (
        <View
          className="shrink self-start rounded-button-md border border-rule bg-canvas"
          style={{ maxWidth: selector.phraseWidth, padding: selector.phrasePadding }}
        >
          <Text
            typography="detail"
            weight="semibold"
            numberOfLines={2}
            language="ja"
            accessibilityLanguage="ja"
          >
            {stage.example}
          </Text>
        </View>
      ) : (
        <View />
      )}
      <SquareArtwork
        testID={`course-stage-artwork-${stage.id}`}
        source={artwork}
        size={selector.artworkSize}
      />
    </View>
  )
}

/**
 * The press area is at least `min-h-11` high, while the coloured chip inside is only as high as
 * its text and padding. Touches just above or below the visible chip therefore still count.
 */
function DetailsChip({ stage, onPress }: { stage: CourseStage; onPress: () => void }) {
  return (
    <Pressable
      testID={`course-stage-details-${stage.id}`}
      role="button"
      aria-label={t('查看{{stage}}详情', { stage: stage.title })}
      onPress={onPress}
      className="min-h-11 justify-center active:opacity-50"
    >
      <View
        className="bg-action-soft"
        style={{
          borderRadius: selector.detailRadius,
          paddingHorizontal: selector.detailInset,
          paddingVertical: selector.progressGap / 2,
        }}
      >
        <Text typography="detail" weight="semibold" className="text-action">
          {t('查看详情')}
        </Text>
      </View>
    </Pressable>
  )
}

/**
 * Draws the same two counts twice, as text and as a bar. It expects a `courseCount` above zero,
 * which `StageCard` checks before it renders this.
 */
function Progress({ stage }: { stage: CourseStage }) {
  const { completedCount, courseCount } = stage
  // Decides the colours and the check mark only. The bar's width comes from the counts.
  const done = isStageComplete(stage)
  // Zero is handled first, as the minimum would otherwise show a bar for a stage that hasn't been
  // started. With 1 of 50 lessons done the share is 2, which is raised to 6; with 10 of 50 it is
  // 20 and stays.
  const percent =
    completedCount === 0 ? 0 : Math.max(LEAST_PERCENT, (100 * completedCount) / courseCount)
  // Used both on screen and as `aria-valuetext`, so that a screen reader can speak the same phrase
  // that is shown.
  const text = stageProgress(stage)
  return (
    <View style={{ gap: selector.progressGap, paddingBottom: selector.progressGap }}>
      <View className="flex-row items-center justify-between">
        <Text
          typography="caption"
          weight="semibold"
          className={cn('tabular-nums', done ? 'text-known' : 'text-ink-secondary')}
        >
          {text}
        </Text>
        {done && (
          <BrandIcon
            name="state.check"
            size={nativeVisualTokens.iconSize.ui}
            className="text-known"
            aria-hidden
          />
        )}
      </View>
      <View
        testID={`course-stage-progress-${stage.id}`}
        accessible
        role="progressbar"
        aria-label={stage.title}
        aria-valuemin={0}
        aria-valuemax={courseCount}
        aria-valuenow={completedCount}
        aria-valuetext={text}
        className="overflow-hidden rounded-full bg-fill"
        style={{ height: selector.progressHeight }}
      >
        <View
          className={cn('h-full rounded-full', done ? 'bg-known' : 'bg-action')}
          style={{ width: `${percent}%` }}
        />
      </View>
    </View>
  )
}
