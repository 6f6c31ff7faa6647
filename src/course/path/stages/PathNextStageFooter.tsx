/*
 * Closes the path of one stage: a dashed connector with a dot at its foot, then a card for the
 * next stage or, when there is none, an end card that leads to the list of stages. One completion
 * flag runs from the props into the connector and into whichever card is shown. Nothing here holds
 * state, so a press goes straight up through one of the two callbacks.
 */
import { View } from 'react-native'
import Svg, { Line } from 'react-native-svg'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { CourseStage } from '../model/courseStageGroups'
import { SECTION_TRACK } from '../track/pathTrackGeometry'
import { NextStageCard } from './NextStageCard'
import { TactileStageButton } from './TactileStageButton'

type PathNextStageFooterProps = {
  /**
   * Picks the connector's colour and the end card's two texts. It doesn't gate the end card's
   * button, which can be pressed either way.
   */
  currentStageComplete: boolean
  /** In the same course: its last stage has none. */
  nextStage?: CourseStage
  /**
   * Handed to the next-stage card alone, so it can't fire when `nextStage` is undefined.
   */
  onNext: () => void
  /**
   * Handed to the end card alone, so it can't fire while there is a next stage.
   */
  onOpenAllStages: () => void
}

const { nextStage: layout, selector } = COURSE_PATH_LAYOUT

/** The end of a level, which leads on to the next one. */
export function PathNextStageFooter(props: PathNextStageFooterProps) {
  const { currentStageComplete: complete, nextStage } = props
  return (
    <View className="pt-1">
      <Connector complete={complete} />
      {nextStage ? (
        <NextStageCard stage={nextStage} afterComplete={complete} onPress={props.onNext} />
      ) : (
        <EndCard complete={complete} onOpenAllStages={props.onOpenAllStages} />
      )}
    </View>
  )
}

function Connector({ complete }: { complete: boolean }) {
  // One colour for both the line and the dot, so that they read as a single mark.
  const color = useThemeColor(complete ? 'action' : 'path-section-track')
  const { connectorWidth: width, connectorHeight: height, connectorDotSize: dot } = layout
  // The canvas is twice as wide as the stroke and the line runs down its middle, which leaves half
  // a stroke free on each side. With a width of 4 the canvas is 8 wide, the line stands at x = 4
  // and its stroke covers 2 to 6. At x = 0 half of it would be cut off.
  return (
    <View
      aria-hidden
      className="items-center"
      style={{
        paddingTop: layout.connectorPaddingTop,
        paddingBottom: layout.connectorPaddingBottom,
        gap: layout.connectorGap,
      }}
    >
      <Svg width={2 * width} height={height}>
        <Line
          x1={width}
          x2={width}
          y1={0}
          y2={height}
          stroke={color}
          strokeWidth={width}
          strokeLinecap="round"
          strokeDasharray={SECTION_TRACK.dash}
        />
      </Svg>
      <View className="rounded-full" style={{ width: dot, height: dot, backgroundColor: color }} />
    </View>
  )
}

function EndCard({
  complete,
  onOpenAllStages,
}: {
  complete: boolean
  onOpenAllStages: () => void
}) {
  // The badge with its check mark is the same in both states; just the title and the text under it
  // follow `complete`.
  return (
    <View
      testID="path-stage-end-card"
      className="items-center gap-2 border border-dashed border-rule bg-sheet px-4 py-5"
      style={{ borderRadius: selector.radius }}
    >
      <View
        className="items-center justify-center rounded-full bg-known-soft"
        style={{ width: layout.endBadgeSize, height: layout.endBadgeSize }}
      >
        <BrandIcon
          name="state.check"
          size={layout.endIconSize}
          className="text-known"
          aria-hidden
        />
      </View>
      <Text typography="title" weight="bold" className="text-center">
        {t(complete ? '已完成全部课程阶段' : '已到达最后一个学习阶段')}
      </Text>
      <Text typography="detail" className="text-center text-ink-secondary">
        {complete
          ? t('你可以回到任意阶段复习巩固，或在视频流中继续看真实片段。')
          : t('完成当前阶段后即可通关全部课程，也可以随时切换回前面的阶段复习。')}
      </Text>
      <View className="mt-1 self-stretch">
        <TactileStageButton
          testID="path-stage-end-all"
          label={t('查看全部阶段')}
          tone="secondary"
          showArrow={false}
          onPress={onOpenAllStages}
        />
      </View>
    </View>
  )
}
