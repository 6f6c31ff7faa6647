/*
 * Draws one node on the path: the press target with its face and badge, the title beside it, and
 * the start cue. A current or completing node gets the progress ring and the animated face, the
 * others get the static face. While a node completes, its state may already say done, so the row
 * holds back the badge and the done colour of the title until the face calls `onDone`. The press
 * target is a popover trigger, so opening is handled by the `Popover` around the row.
 */
import { Popover } from 'heroui-native/popover'
import { useState } from 'react'
import { View } from 'react-native'
import type { PathNode } from '@/course/model/courseDirectory'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { useHapticScope } from '@/ui/haptics'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useSpokenHint } from '@/ui/useSpokenHint'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathNodeState } from '../model/pathNodeStates'
import { AnimatedLessonButtonFace } from './AnimatedLessonButtonFace'
import { StaticLessonButtonFace } from './LessonButtonFace'
import { PathProgressRing } from './PathProgressRing'
import { PathStartCue } from './PathStartCue'

export type LessonRowProps = {
  node: PathNode
  state: PathNodeState
  labelSide: 'left' | 'right'
  /** From the node's centre to whatever is in the way on that side. */
  labelRoom: number
  reducedMotion: boolean
  current: boolean
  /**
   * The row doesn't read this itself. It reaches the animated face through the spread props, and
   * makes a current node start from its old look.
   */
  activating: boolean
  completing: boolean
  /**
   * Here it only feeds the haptic scope.
   */
  canPress: boolean
  /** It may move: it can be pressed, and is in view. */
  active: boolean
  /**
   * A function, so that visibility is looked up at the moment of the press and scrolling needn't
   * render the row again.
   */
  isNodeVisible: (nodeId: string) => boolean
  showCue: boolean
  selected: boolean
}

const { cue } = COURSE_PATH_LAYOUT
const { width, height, faceHeight, depth, badge, label, ring } = COURSE_PATH_LAYOUT.node
/** The start cue takes no touches itself, and is what a learner presses first. */
const CUE_AREA = {
  bottom: height,
  left: (width - cue.minWidth) / 2,
  right: (width - cue.minWidth) / 2,
  height: cue.reserve,
} as const
/** A browser draws its focus ring below the progress ring, so it has to lie outside of it. */
const AROUND_RING = { outlineOffset: (ring.size - width) / 2 } as const
/**
 * Part of the badge's outer size on both sides: a rim of 2 makes the badge 4 larger than
 * `badge.size`.
 */
const BADGE_RIM = 2
const LABEL_MARGIN = 4

/** The button on the track, with its badge, its title and what marks it as the next one. */
export function LessonRow(props: LessonRowProps) {
  useTranslation()
  const { node, state, current, completing, selected, active, reducedMotion } = props
  const [pressed, setPressed] = useState(false)
  const haptics = useHapticScope(props.canPress)
  const { hintProps, hintText } = useSpokenHint(nodeHint(props))
  // A node that is being celebrated gets its badge half-way through.
  const [isRevealed, setRevealed] = useState(false)
  // Resets during render, so a later celebration of the same node starts without its badge. The
  // check on `isRevealed` makes this run once and not loop.
  if (isRevealed && !completing) setRevealed(false)
  // Outside a celebration the status alone decides. During one, the reveal is needed as well.
  const done = state.status === 'done' && (!completing || isRevealed)
  // An available or upcoming node with one skipped lesson is marked too, not just a node with the
  // status skipped. If both marks applied, the skipped badge would be the one drawn.
  const isSkipped = state.status === 'skipped' || state.hasSkippedLesson
  // A completing ring starts one lesson short of full and moves to `progress`. With 4 lessons it
  // starts at (4 - 1) / 4 = 0.75, with a single lesson at 0. Otherwise it starts where it already
  // stands.
  const { progress, totalSessions } = state
  // Used as a key. A node that goes from completing to current gets a fresh ring and face, which
  // is needed because the face sets up its starting values once, when it mounts.
  const role = completing ? 'completing' : 'current'
  const motion = { active, reducedMotion }
  // This switches the cue, the larger hit area and the view that catches presses on the cue
  // together, so no invisible touch area is left above the node when the cue is gone. Selecting
  // the node hides them.
  const hasCue = current && props.showCue && !selected

  function pressIn(): void {
    setPressed(true)
    // A node that is out of view still shows as pressed, but gives no haptic feedback.
    if (props.isNodeVisible(node.id)) haptics.capture().emit('press', `path-node-${node.id}`)
  }

  return (
    <>
      {hasCue && <PathStartCue {...motion} />}
      <Popover.Trigger
        testID={`path-node-${node.id}`}
        aria-label={node.title}
        aria-expanded={selected}
        aria-selected={current}
        {...hintProps}
        onPressIn={pressIn}
        onPressOut={() => setPressed(false)}
        // A phone measures a press by this, a browser by what lies in the button.
        hitSlop={hasCue ? { top: cue.reserve } : undefined}
        style={{
          width,
          height,
          borderRadius: height / 2,
          ...((current || completing) && AROUND_RING),
        }}
      >
        {hasCue && <View className="absolute" style={CUE_AREA} />}
        {current || completing ? (
          <View key={role} className="pointer-events-none flex-1">
            <PathProgressRing
              {...motion}
              progress={progress}
              initialProgress={completing ? (totalSessions - 1) / totalSessions : progress}
            />
            <AnimatedLessonButtonFace
              {...props}
              pressed={pressed}
              onDone={() => setRevealed(true)}
            />
          </View>
        ) : (
          <StaticLessonButtonFace node={node} state={state} pressed={pressed} />
        )}
        {(isSkipped || done) && (
          <Badge nodeId={node.id} kind={isSkipped ? 'skipped' : 'done'} pressed={pressed} />
        )}
        {hintText}
      </Popover.Trigger>
      {node.title !== '' && <Title {...props} done={done} />}
    </>
  )
}

function Badge({
  nodeId,
  kind,
  pressed,
}: {
  nodeId: string
  kind: 'done' | 'skipped'
  pressed: boolean
}) {
  // The border lies inside the width in React Native, so the rim is added on both sides to keep
  // the full `badge.size` for the coloured disc.
  const size = badge.size + 2 * BADGE_RIM
  return (
    <View
      testID={`path-node-${kind}-badge-${nodeId}`}
      aria-hidden
      className={cn(
        'pointer-events-none absolute items-center justify-center rounded-full border-canvas',
        kind === 'done' ? 'bg-known' : 'bg-ink-tertiary',
      )}
      style={{
        width: size,
        height: size,
        borderWidth: BADGE_RIM,
        top: faceHeight - badge.inset + (pressed ? depth : 0),
        right: -badge.overhang,
      }}
    >
      <BrandIcon
        name={kind === 'done' ? 'state.check' : 'nav.chevron-right'}
        size={nativeVisualTokens.iconSize.whisperIcon}
        weight="bold"
        className="text-known-foreground"
      />
    </View>
  )
}

function Title({ node, labelSide, labelRoom, current, done }: LessonRowProps & { done: boolean }) {
  const onRight = labelSide === 'right'
  // Counted from the button's far edge, so the title starts beyond the near one. `labelRoom`
  // counts from the centre, hence the half width in the column. With a width of 80, a gap of 10
  // and a room of 150, the distance is 90 and the column 150 + 40 - 90 - 4 = 96. Were
  // `label.width` 120, the title would get 96 and three lines.
  const distance = width + (current ? label.gapCurrent : label.gapIdle)
  // A node that has swung far out leaves a narrow column, which gets a third line instead.
  const column = Math.min(label.width, labelRoom + width / 2 - distance - LABEL_MARGIN)
  // Only used for titles that aren't current, since a current one takes the full ink.
  const color = done ? 'text-ink-secondary' : 'text-ink-tertiary'
  return (
    <View
      aria-hidden
      className="pointer-events-none absolute top-0 justify-center"
      style={{ width: column, height: faceHeight, [onRight ? 'left' : 'right']: distance }}
    >
      <Text
        typography="caption"
        weight={current ? 'bold' : done ? 'medium' : 'regular'}
        numberOfLines={column < label.width ? 3 : 2}
        className={cn(onRight ? 'text-left' : 'text-right', current ? 'text-ink' : color)}
      >
        {node.title}
      </Text>
    </View>
  )
}

/**
 * Builds the spoken hint from the parts that apply; false and empty ones are filtered out before
 * joining, so no stray full stops remain. A current node with 1 of 3 lessons done and the subtitle
 * "A" gives "已完成 1/3 节。A". The request to finish earlier lessons is left out when the node offers
 * lesson choices, as those can be opened from the popover.
 */
function nodeHint({ state, current }: LessonRowProps): string {
  const { finishedSessions, totalSessions: total, status } = state
  return [
    current &&
      total > 1 &&
      t('已完成 {{current}}/{{total}} 节', { current: finishedSessions, total }),
    state.subtitle,
    status === 'upcoming' && !state.lessonChoices && t('请先完成前面的课程'),
    status === 'skipped' && t('已跳过'),
    status === 'done' && t('已完成'),
  ]
    .filter(Boolean)
    .join('。')
}
