/*
 * Draws one level as a virtualized list of units, each with a heading and its lessons, below a
 * card for the unit in view. Node states become a summary per unit, which feeds both the card and
 * the rows, and a row gets its flags from pathRowRole. The card and the list take their props from
 * the same usePathListScroll result. The cells report their places to it through a context, since
 * the list itself creates them.
 */
import { useMemo, type ReactElement } from 'react'
import { ScrollView, SectionList, type ScrollViewProps, type SectionListProps } from 'react-native'
import Animated from 'react-native-reanimated'
import type { PathNode } from '@/course/model/courseDirectory'
import { t, useTranslation } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { LearningPathPatternProps } from '../LearningPathPatternProps'
import { PathMarkerLayoutContext, PathMeasuredCell } from './PathMeasuredCell'
import { PathRow } from './PathRow'
import { pathRowRole } from './pathRowRole'
import { PathSectionMarker } from './PathSectionMarker'
import { PathUnitHeader } from './PathUnitHeader'
import { pathUnitSummary } from './pathUnitSummary'
import { usePathListScroll } from './usePathListScroll'
import type { PathMotion } from './usePathMotion'
import type { PathUnit, PathUnitsLayout } from './usePathUnits'

type PathListProps = {
  path: LearningPathPatternProps
  layout: PathUnitsLayout
  motion: PathMotion
  footer?: ReactElement
}

const { side, chapterGap } = COURSE_PATH_LAYOUT
const CONTENT = { paddingHorizontal: side, paddingBottom: chapterGap }
/** A popover under one of the level's last rows would have no room. */
const ROWS_OPENING_UPWARDS = 3

/**
 * Made once, outside the component: a new component type on each render would mount the list
 * afresh and lose its scroll position.
 */
const AnimatedSectionList = Animated.createAnimatedComponent(SectionList<PathNode, PathUnit>)

/** The units of one level, under the header that names the one in view. */
export function PathList({ path, layout, motion, footer }: PathListProps) {
  const { nodeStates, selectedNodeId, onNode, onStart, onChooseLesson, onGuide } = path
  // With cells, getItemLayout answers from them and the headings get a fixed height; an index
  // beyond them counts as offset 0, length 0. Without cells, the list measures what it draws.
  const { units, cells, illustrated } = layout
  const { sequence, live } = motion
  useTranslation()
  const summaries = units.map((unit) => pathUnitSummary(unit, nodeStates))
  const scroll = usePathListScroll({ motion, layout, onDrag: () => onNode(null) })
  // Keeps one object while the four callbacks stay the same, so that the memoized rows aren't
  // drawn again on its account.
  const actions = useMemo(
    () => ({ onNode, onStart, onChooseLesson, onGuide }),
    [onNode, onStart, onChooseLesson, onGuide],
  )

  // A new function on each render, which makes the list ask for its rows again with the latest
  // states and selection. PathRow then skips those whose props are unchanged; the selected row
  // gets a new popover object each time, so it is drawn again.
  const renderItem: SectionListProps<PathNode, PathUnit>['renderItem'] = ({
    item,
    index,
    section,
  }) => {
    const unit = units[section.unitIndex]!
    const state = nodeStates.get(item.id)
    const { done, total } = summaries[unit.unitIndex]!
    // With a total of 10, rows 7, 8 and 9 of the last unit open upwards. In a last unit of three
    // or fewer, all rows do.
    const opensUpwards = unit === units.at(-1) && index >= total - ROWS_OPENING_UPWARDS
    const { ready, loading, openingError } = path
    return (
      <PathRow
        {...pathRowRole({ unit, index, status: state?.status }, { ...path, sequence, live })}
        unit={unit}
        index={index}
        state={state}
        complete={done === total}
        width={layout.width}
        popupPlacement={opensUpwards ? 'top' : 'bottom'}
        popover={item.id === selectedNodeId ? { ready, loading, openingError } : undefined}
        actions={actions}
        scroller={motion.scroller}
        reducedMotion={motion.reducedMotion}
        claimPreviewCompanion={motion.claimPreviewCompanion}
      />
    )
  }

  return (
    <PathMarkerLayoutContext value={scroll.collectMarker}>
      <PathUnitHeader {...scroll.headerProps} units={summaries} onGuide={onGuide} />
      <AnimatedSectionList
        {...scroll.listProps}
        testID="learning-path-list"
        sections={units}
        keyExtractor={nodeKey}
        renderItem={renderItem}
        renderSectionHeader={({ section }) => (
          <PathSectionMarker
            title={section.title}
            index={section.unitIndex}
            compact={illustrated}
            fixedHeight={cells && section.track.markerHeight}
          />
        )}
        initialNumToRender={layout.firstCells}
        getItemLayout={cells && ((_, index) => ({ offset: 0, length: 0, ...cells[index], index }))}
        CellRendererComponent={PathMeasuredCell}
        renderScrollComponent={renderScrollView}
        ListFooterComponent={footer}
        ListEmptyComponent={
          <Text typography="body" className="py-12 text-center text-ink-secondary">
            {path.failed ? '' : t('该分级暂无课程目录')}
          </Text>
        }
        contentContainerStyle={CONTENT}
        stickySectionHeadersEnabled={false}
        showsVerticalScrollIndicator={false}
        removeClippedSubviews={false}
        windowSize={7}
        scrollEventThrottle={16}
      />
    </PathMarkerLayoutContext>
  )
}

/**
 * In a browser, the last event of a scroll can come when the page is hidden already. It would tell the
 * list that it stands at its top. Once react-native-web (0.21.4) keeps it back, this can go.
 */
const renderScrollView = ({ onScroll, ...props }: ScrollViewProps) => (
  <ScrollView
    {...props}
    onScroll={(event) => {
      if (event.nativeEvent.layoutMeasurement.height > 0) onScroll?.(event)
    }}
  />
)

/**
 * Set once the module has run, before PathList first renders, and the same function on every
 * render.
 */
const nodeKey = ({ id }: PathNode) => id
