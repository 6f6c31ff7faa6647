import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { SquareArtwork } from '../artwork/SquareArtwork'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { CourseStage } from '../model/courseStageGroups'
import { StageGround } from './StageGround'
import { stageCounts } from './stageTexts'
import { TactileStageButton } from './TactileStageButton'

type NextStageCardProps = {
  stage: CourseStage
  /** The stage before it is complete. */
  afterComplete: boolean
  onPress: () => void
}

const { nextStage: layout, selector } = COURSE_PATH_LAYOUT

/** Invites to the next stage, or offers it more quietly when going there would be a jump. */
export function NextStageCard({ stage, afterComplete, onPress }: NextStageCardProps) {
  const highlighted = afterComplete || !stage.requiresConfirmation
  const firstChapter = stage.chapters[0]?.title
  const name = { stage: stage.title }
  return (
    <View testID="path-next-stage-card">
      <View
        className={cn('absolute inset-x-0', highlighted ? 'bg-action/35' : 'bg-rule')}
        style={{ top: layout.cardLip, bottom: -layout.cardLip, borderRadius: selector.radius }}
      />
      <View
        className={cn(
          'overflow-hidden bg-canvas',
          highlighted ? 'border-action/45' : 'border-rule',
        )}
        style={{ borderWidth: selector.borderWidth, borderRadius: selector.radius }}
      >
        <PictureBand stage={stage} afterComplete={afterComplete} highlighted={highlighted} />
        <View style={{ padding: layout.bodyInset, gap: layout.bodyGap }}>
          {Boolean(firstChapter) && (
            <View className="flex-row justify-between gap-3">
              <Text typography="footnote" className="shrink-0 text-ink-secondary">
                {t('从第 1 章开始')}
              </Text>
              <Text
                typography="footnote"
                weight="semibold"
                numberOfLines={1}
                className="flex-1 text-right"
              >
                {firstChapter}
              </Text>
            </View>
          )}
          <TactileStageButton
            testID="path-next-stage-action"
            label={
              highlighted ? t('进入「{{stage}}」阶段', name) : t('跳级到「{{stage}}」阶段', name)
            }
            tone={highlighted ? 'primary' : 'soft'}
            showArrow
            onPress={onPress}
          />
        </View>
      </View>
    </View>
  )
}

function PictureBand(props: Omit<NextStageCardProps, 'onPress'> & { highlighted: boolean }) {
  const { stage, afterComplete, highlighted } = props
  const inset = layout.heroInset
  return (
    <View
      className={cn(
        'flex-row items-end overflow-hidden',
        highlighted ? 'bg-action-soft' : 'bg-sheet',
      )}
      style={{ minHeight: layout.heroHeight, paddingHorizontal: inset, paddingTop: inset }}
    >
      <StageGround
        width={layout.heroGroundWidth}
        height={layout.heroGroundHeight}
        right={inset}
        sunk={layout.heroGroundOffset}
        tinted={highlighted}
      />
      <View className="flex-1 items-start gap-1.5" style={{ paddingBottom: inset }}>
        <View
          className={cn(
            'max-w-full flex-row items-center gap-1 rounded-button-md px-2 py-0.5',
            afterComplete ? 'bg-known-soft' : 'border border-rule bg-canvas',
          )}
        >
          {afterComplete && (
            <BrandIcon
              name="state.check"
              size={layout.eyebrowIconSize}
              className="shrink-0 text-known"
              aria-hidden
            />
          )}
          <Text
            typography="caption"
            weight="bold"
            className={cn('shrink', afterComplete ? 'text-known' : 'text-ink-secondary')}
          >
            {t(afterComplete ? '本阶段已完成 · 下一阶段' : '下一阶段')}
          </Text>
        </View>
        <Text typography="subheading" weight="bold">
          {stage.title}
        </Text>
        <Text typography="footnote" className="text-ink-secondary">
          {stageCounts(stage)}
        </Text>
      </View>
      {stage.artwork !== undefined && (
        <SquareArtwork
          testID={`path-next-stage-artwork-${stage.id}`}
          source={stage.artwork}
          size={layout.artworkSize}
        />
      )}
    </View>
  )
}
