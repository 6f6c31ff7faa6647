/*
 * Lays out one row of the path in layers: its piece of the track, the chapter's art, the
 * companion, and the lesson's node on top. Every position comes from the `track` geometry, which
 * gives the node by its middle. The companion's callbacks and flags are only passed through.
 */
import { memo, type ReactNode } from 'react'
import { View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import { PathPreviewCompanion } from './PathPreviewCompanion'
import { PATH_PREVIEW_SCENES } from './pathPreviewScenes'
import { SECTION_TRACK, type PathRowTrack } from './pathTrackGeometry'

type PathTrackRowProps = {
  hasCompanion: boolean
  /** Its unit swings to the other side. */
  mirrored: boolean
  width: number
  track: PathRowTrack
  sectionId: string
  complete: boolean
  companionActive: boolean
  /**
   * The companion calls this only for a scene that plays once, at the moment when it would start.
   */
  claimPreviewCompanion: (sectionId: string) => boolean
  chapterArt?: ReactNode
  /** The lesson's node. */
  children: ReactNode
}

/**
 * Half of these sizes is taken off the node's middle to get a top left corner: a node 40 high at
 * `nodeY` 60 starts at 20 less, which is 40.
 */
const { node, companion } = COURSE_PATH_LAYOUT

export function PathTrackRow(props: PathTrackRowProps) {
  const { track, sectionId } = props
  // Falsy when the row isn't meant to have a companion and also when its unit has no scene, so
  // either way none is drawn.
  const scene = props.hasCompanion && PATH_PREVIEW_SCENES[sectionId]
  // The `key` gives each unit a fresh companion. Without it, a row reused for another unit would
  // keep the old one's finished state.
  return (
    <View
      className="pointer-events-box-none self-center"
      style={{ width: props.width, height: track.height }}
    >
      <PathTrackStroke track={track} />
      {props.chapterArt}
      {scene && (
        <View
          aria-hidden
          className="pointer-events-none absolute"
          style={{
            top: track.nodeY - companion.cell / 2,
            [props.mirrored ? 'left' : 'right']: companion.side,
          }}
        >
          <PathPreviewCompanion
            key={sectionId}
            scene={scene}
            sectionId={sectionId}
            active={props.companionActive}
            complete={props.complete}
            claimPlayback={props.claimPreviewCompanion}
          />
        </View>
      )}
      <View
        className="absolute"
        style={{
          left: track.nodeX - node.width / 2,
          top: track.nodeY - node.height / 2,
          width: node.width,
          height: node.height,
        }}
      >
        {props.children}
      </View>
    </View>
  )
}

/** The row's own band of the track, cut out of a path that runs through its neighbours too. */
const PathTrackStroke = memo(function PathTrackStroke({ track }: { track: PathRowTrack }) {
  // `path` is in the coordinates of the longer track, and the view box moves this row's band to
  // the origin at an unchanged scale. With `top` 120 and `height` 80, the path from y = 120 to 200
  // is drawn at 0 to 80.
  const { path, dashed, svgLeft, svgWidth, top, height } = track
  const color = useThemeColor(dashed ? 'path-section-track' : 'path-track')
  // This exit has to stay below `useThemeColor`, since hooks must run in the same order on each
  // render.
  if (path === '') return null
  return (
    <View
      aria-hidden
      className="pointer-events-none absolute top-0 overflow-hidden"
      style={{ left: svgLeft }}
    >
      <Svg width={svgWidth} height={height} viewBox={`${svgLeft} ${top} ${svgWidth} ${height}`}>
        <Path
          d={path}
          fill="none"
          stroke={color}
          strokeLinecap="round"
          strokeWidth={dashed ? SECTION_TRACK.strokeWidth : COURSE_PATH_LAYOUT.track.stroke}
          strokeDasharray={dashed ? SECTION_TRACK.dash : undefined}
        />
      </Svg>
    </View>
  )
})
