/*
 * Shows a card with the title and progress of the unit that the list is scrolled to. An animated
 * reaction turns the scroll offset and the measured headings into a position between units. Two
 * results come from it: the shown unit, which changes at the half-way point, and the boundary
 * feedback, which normally comes a little later and only while the learner moves the list.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useAnimatedReaction, useSharedValue, type SharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { t } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { courseArtworkSizes } from '../artwork/courseArtwork'
import { SquareArtwork } from '../artwork/SquareArtwork'
import { PathGuideButton } from '../PathGuideButton'
import { PATH_UNIT, pathUnitFeedbackIndex, pathUnitPosition, type PathUnitMarker } from './pathUnit'
import type { PathUnitSummary } from './pathUnitSummary'

type PathUnitHeaderProps = {
  units: readonly PathUnitSummary[]
  scrollY: SharedValue<number>
  markers: SharedValue<readonly PathUnitMarker[]>
  /** It is the learner who moves the list. */
  interacting: SharedValue<boolean>
  /** The learner has scrolled into another unit. */
  onBoundary: (index: number) => void
  onGuide?: (unitId: string) => void
}

/** The card above the list, which names the unit that is scrolled to. */
export function PathUnitHeader(props: PathUnitHeaderProps) {
  const { units, onGuide } = props
  // The hook has to run before the early return below. An index that no longer fits a shorter list
  // of units falls back to the first.
  const unit = units[useShownUnit(props)] ?? units[0]
  if (!unit) return null
  const { inset, bottom, minHeight, radius } = PATH_UNIT
  return (
    <View className="bg-sheet" style={{ paddingHorizontal: inset, paddingBottom: bottom }}>
      <View
        testID="path-unit-current"
        className="flex-row items-center gap-2 border-[0.5px] border-card-rim bg-canvas py-3.5 shadow-card"
        style={{ minHeight, borderRadius: radius, paddingHorizontal: inset }}
      >
        <UnitTexts {...unit} />
        {unit.artwork !== undefined && (
          <SquareArtwork
            testID="path-unit-artwork"
            source={unit.artwork}
            size={courseArtworkSizes.path}
          />
        )}
        {onGuide && <PathGuideButton label={t('本章学什么')} onPress={() => onGuide(unit.id)} />}
      </View>
    </View>
  )
}

/**
 * The whole group is read out as one label. With a total of 0 the bar is left out, which also
 * avoids dividing by zero; 3 of 8 gives 38%, and the width stops at 100%.
 */
function UnitTexts({ eyebrow, title, done, total }: PathUnitSummary) {
  const count = t('已完成 {{done}} / {{total}}', { done, total })
  return (
    <View
      accessible
      role="heading"
      aria-level={2}
      aria-label={[eyebrow, title, count].filter(Boolean).join('. ')}
      className="flex-1 gap-1"
    >
      {eyebrow !== '' && (
        <Text typography="caption" weight="semibold" className="text-learning">
          {eyebrow}
        </Text>
      )}
      <Text typography="title" weight="bold">
        {title}
      </Text>
      {total > 0 && (
        <View className="flex-row items-center gap-2">
          <View className="h-1.5 flex-1 overflow-hidden rounded-full bg-fill">
            <View
              className="h-full rounded-full bg-action"
              style={{ width: `${Math.min(100, Math.round((done / total) * 100))}%` }}
            />
          </View>
          <Text typography="caption" weight="semibold" className="text-ink-tertiary">
            {count}
          </Text>
        </View>
      )}
    </View>
  )
}

/** Worked out beside the script on every scroll event. Only a change of unit comes back here. */
function useShownUnit({ units, scrollY, markers, interacting, onBoundary }: PathUnitHeaderProps) {
  const [shown, setShown] = useState(0)
  // The unit that was last felt, kept apart from the shown one because it can change later: at
  // 0.55 the card shows unit 1 while this is still 0.
  const felt = useSharedValue(0)
  const reducedMotion = useReducedMotion({ assumed: false })
  const last = Math.max(0, units.length - 1)
  useAnimatedReaction(
    () => {
      const position = Math.min(last, pathUnitPosition(markers.get(), scrollY.get()))
      // Whole positions skip the gradual part: both results then change at the same point, as 0.52
      // counts as 1 at once.
      return reducedMotion ? Math.round(position) : position
    },
    (position, previous) => {
      const index = Math.round(position)
      if (previous === null || Math.round(previous) !== index) scheduleOnRN(setShown, index)
      // While the list moves by itself this keeps up silently, so the next drag starts from the
      // unit it begins in.
      if (previous === null || !interacting.get()) return felt.set(index)
      const crossed = pathUnitFeedbackIndex(position, felt.get())
      if (crossed === felt.get()) return
      // Set before the call goes out, so that the next event doesn't report the same crossing
      // again.
      felt.set(crossed)
      scheduleOnRN(onBoundary, crossed)
    },
  )
  return shown
}
