/*
 * Draws a decorative scene in a box whose place and size are already worked out: the ground first,
 * the picture over it, then an optional tuft of grass. Nearly all inner sizes are shares of that
 * box, so the scene scales with it. It is hidden from screen readers and lets touches through.
 */
import { StyleSheet, View } from 'react-native'
import { Image } from '@/platform/image'
import { cn } from '@/ui/classNames'
import type { PathChapterTone } from './pathChapterScenes'
import type { ChapterArtPlacement } from './placeChapterArt'

/**
 * Typed over the whole union, so a new tone won't compile until it has a class here.
 */
const pathChapterToneClass: Record<PathChapterTone, string> = {
  warm: 'bg-path-scene-warm',
  neutral: 'bg-path-scene-neutral',
  outdoor: 'bg-path-scene-outdoor',
}

/**
 * The outer blades lean away from an upright middle one, which stands a little higher.
 */
const BLADES = [
  { left: 0, bottom: 0, transform: [{ rotate: '-48deg' }] },
  { left: 4, bottom: 2, transform: [{ rotate: '6deg' }] },
  { right: 0, bottom: 0, transform: [{ rotate: '48deg' }] },
]

/**
 * A scale of -1 flips the view about its own middle, so its place in the box stays the same.
 */
const mirror = (mirrored: boolean) => ({ transform: [{ scaleX: mirrored ? -1 : 1 }] })

/** A chapter's picture on a patch of ground, looking at the track. */
export function PathChapterArt({
  art,
  sectionId,
}: {
  art: ChapterArtPlacement
  sectionId: string
}) {
  const { left, top, width, height } = art
  // The edge that faces the track: the left one for art on the right. It serves as a style key
  // below, which puts the grass on that side.
  const inward = art.side === 'right' ? 'left' : 'right'
  const ground = art.groundTone ?? art.tone
  // The picture is flipped when it looks towards the side it stands on, which is away from the
  // track. Its width is capped by both measures of the box: 100 by 60 gives the smaller of 98 and
  // 74.4, so 74.4.
  return (
    <View
      testID={`path-chapter-scene-${sectionId}`}
      aria-hidden
      className="pointer-events-none absolute items-center justify-center"
      style={{ left, top, width, height }}
    >
      <View
        testID="path-scene-ground"
        className={cn('absolute', pathChapterToneClass[ground])}
        style={{
          left: width * 0.07,
          right: width * 0.07,
          bottom: height * 0.13,
          height: height * 0.68,
          borderTopLeftRadius: height * 0.44,
          borderTopRightRadius: height * 0.32,
          borderBottomLeftRadius: height * 0.29,
          borderBottomRightRadius: height * 0.46,
          transform: [{ rotate: ground === 'outdoor' ? '-7deg' : '5deg' }],
        }}
      />
      <View
        testID={`path-scene-image-${art.artworkId}`}
        style={[
          { height, width: Math.min(0.98 * width, 1.24 * height) },
          mirror(art.facing === art.side),
        ]}
      >
        <Image source={art.source} fit="contain" style={StyleSheet.absoluteFill} />
      </View>
      {art.grassMotif && (
        <View
          testID="path-scene-grass"
          className="absolute h-2 w-3"
          style={[{ bottom: height * 0.17, [inward]: width * 0.13 }, mirror(inward === 'right')]}
        >
          {BLADES.map((blade, index) => (
            <View
              key={index}
              className="absolute h-1.5 w-0.75 rounded-full bg-path-scene-detail"
              style={blade}
            />
          ))}
        </View>
      )}
    </View>
  )
}
