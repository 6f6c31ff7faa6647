/*
 * Draws the heading between two units, with the same rule on either side of the title. Its height
 * is free to grow with the title unless the caller fixes one.
 */
import { memo } from 'react'
import { View } from 'react-native'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { SECTION_TRACK } from '../track/pathTrackGeometry'
import { PATH_UNIT } from './pathUnit'

type PathSectionMarkerProps = {
  title: string
  index: number
  /** On the dashed track. */
  compact: boolean
  /**
   * When set, the title is cut at two lines; otherwise it wraps as far as it needs. A value below
   * minHeight gives way to minHeight.
   */
  fixedHeight?: number
}

/** A unit's number and title between two rules. The first unit has the header above it instead. */
export const PathSectionMarker = memo(function PathSectionMarker(props: PathSectionMarkerProps) {
  const { title, index, compact, fixedHeight } = props
  // The first unit gets an empty view, so index 1 is the first with a visible heading, numbered
  // 02.
  if (index === 0) return <View testID="path-marker-0" />
  const { gap, ruleWidth, markerHeight } = PATH_UNIT
  const minHeight = compact ? SECTION_TRACK.headingHeight : markerHeight
  const rule = (
    <View
      className={cn('flex-1', compact ? 'bg-path-divider' : 'bg-rule')}
      style={{ height: ruleWidth }}
    />
  )
  return (
    <View
      testID={`path-marker-${index}`}
      className="flex-row items-center"
      style={{ minHeight, height: fixedHeight, paddingVertical: gap, gap }}
    >
      {rule}
      <Text
        role="heading"
        aria-level={2}
        typography="detail"
        weight={compact ? 'semibold' : 'medium'}
        numberOfLines={fixedHeight === undefined ? undefined : 2}
        className={cn(
          'shrink text-center',
          compact ? 'px-1.5 text-ink-secondary' : 'text-ink-tertiary',
        )}
      >
        {`${String(index + 1).padStart(2, '0')} · ${title}`}
      </Text>
      {rule}
    </View>
  )
})
