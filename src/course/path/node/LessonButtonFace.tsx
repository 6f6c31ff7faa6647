/*
 * Draws the oval face of a path node. `FaceFrame` gives the shape, the press scale and the veil,
 * and `LessonNodeIcon` fills it with artwork or an icon. `StaticLessonButtonFace` joins the two
 * for nodes at rest, while the animated face uses the same two parts and puts its moving layers
 * between them, so a change to either part shows in both.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import type { PathNode } from '@/course/model/courseDirectory'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { SquareArtwork } from '../artwork/SquareArtwork'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathNodeState } from '../model/pathNodeStates'

export type FaceProps = { node: PathNode; state: PathNodeState; pressed: boolean }

const layout = COURSE_PATH_LAYOUT.node

/**
 * A kind without an entry, such as `practice`, has no icon of its own: `LessonNodeIcon` then draws
 * `clip.save`, filled instead of regular.
 */
const KIND_ICONS: ReadonlyMap<string, BrandIconName> = new Map([
  ['theory', 'course.theory'],
  ['speaking', 'course.speaking'],
  ['writing', 'course.writing'],
  ['review', 'action.reset'],
] as const)

/** Drawn for all nodes but the one or two that move, so it holds no animated value. */
export function StaticLessonButtonFace(props: FaceProps) {
  // `current` is fixed to false, which gives the icon its muted ink. The bright ink is meant for
  // the action colour that the animated face lays behind the icon.
  return (
    <FaceFrame {...props} rimmed>
      <LessonNodeIcon {...props} current={false} />
    </FaceFrame>
  )
}

/** The oval, with a veil over it while the node is still ahead. */
export function FaceFrame(props: FaceProps & { rimmed: boolean; children: ReactNode }) {
  // The veil comes after the children, so it covers artwork and icon alike. The scale is applied
  // to the frame itself, so everything inside shrinks with it on a press.
  const { node, state, pressed, rimmed, children } = props
  return (
    <View
      testID={`path-node-anchor-${node.id}`}
      className={cn(
        'items-center justify-center overflow-hidden bg-canvas shadow-card',
        rimmed && 'border-[0.5px] border-card-rim',
      )}
      style={{
        width: layout.width,
        height: layout.faceHeight,
        borderRadius: layout.radius,
        transform: [{ scale: pressed ? layout.pressedScale : layout.idleScale }],
      }}
    >
      {children}
      {state.status === 'upcoming' && (
        <View
          testID={`path-node-artwork-mask-${node.id}`}
          className="absolute inset-0 bg-fill opacity-disabled-muted"
        />
      )}
    </View>
  )
}

export function LessonNodeIcon({
  node,
  state,
  current,
}: Omit<FaceProps, 'pressed'> & { current: boolean }) {
  // Artwork wins over the icon of the kind. The comparison is with undefined because artwork is a
  // number, and a plain truth test would drop a 0.
  if (state.artwork !== undefined) {
    return (
      <SquareArtwork
        testID={`path-node-artwork-${node.id}`}
        source={state.artwork}
        size={layout.artwork}
      />
    )
  }
  const name = KIND_ICONS.get(node.kind)
  return (
    <BrandIcon
      name={name ?? 'clip.save'}
      weight={name ? 'regular' : 'fill'}
      size={layout.icon}
      className={current ? 'text-action-foreground' : 'text-ink-quaternary'}
      aria-hidden
    />
  )
}
