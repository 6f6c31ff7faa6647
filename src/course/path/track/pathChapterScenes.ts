/*
 * Holds a fixed table from unit ids to the pictures beside the track, with hints on how to place
 * and colour each one. It decides neither the side nor the final position; `PathChapterArt` draws
 * from a finished placement. A unit without an entry yields undefined when looked up.
 */
import greetings from '../../../../assets/mascot/path/path-preview-greetings-poster.webp'
import blueTrain from '../../../../assets/mascot/path/side-scenes/blue-train.png'
import capybaraBoots from '../../../../assets/mascot/path/side-scenes/capybara-boots.png'
import capybaraChopsticks from '../../../../assets/mascot/path/side-scenes/capybara-chopsticks.png'
import colorSwatches from '../../../../assets/mascot/path/side-scenes/color-swatches.png'
import foxCamera from '../../../../assets/mascot/path/side-scenes/fox-camera.png'
import foxSoccer from '../../../../assets/mascot/path/side-scenes/fox-soccer.png'
import hillPhoto from '../../../../assets/mascot/path/side-scenes/hill-photo.png'
import rainUmbrella from '../../../../assets/mascot/path/side-scenes/rain-umbrella.png'
import routeMap from '../../../../assets/mascot/path/side-scenes/route-map.png'
import swallowAndLamb from '../../../../assets/mascot/path/side-scenes/swallow-and-lamb.png'
import tangerine from '../../../../assets/mascot/path/side-scenes/tangerine.png'

/**
 * Each tone needs a class in the map of `PathChapterArt`. There `outdoor` also tilts the ground
 * the other way, by -7 degrees where the others get 5.
 */
export type PathChapterTone = 'warm' | 'neutral' | 'outdoor'

/**
 * Only the first three fields are required. The route map, for one, is `neutral` on `outdoor`
 * ground, looks right, and is bounded to widths from 72 to 108.
 */
export type PathChapterScene = {
  /**
   * Names the picture and not the unit. It ends up in the image's `testID`, as in
   * `path-scene-image-route-map`, so renaming it changes what a test has to look for.
   */
  artworkId: string
  /**
   * The asset number that React Native's bundler gives for an imported image, not an address.
   */
  source: number
  /**
   * Colours the ground when `groundTone` is absent. The soccer fox is `warm` but has a `neutral`
   * ground, so its patch is drawn in `neutral`.
   */
  tone: PathChapterTone
  /** The tone of the ground under the picture, where it differs from `tone`. */
  groundTone?: PathChapterTone
  /** The way that its figure looks. It is mirrored to look at the track. */
  facing?: 'left' | 'right'
  /**
   * The entries that set this also set `maxWidth`, and it has to stay the smaller of the two: 72
   * against 108 or 112 here.
   */
  minWidth?: number
  /**
   * A limit for the placement and not a size to draw at: `PathChapterArt` applies no bounds of its
   * own and takes the width it is given. The values here run from 96 to 126.
   */
  maxWidth?: number
  /** Where the middle of the picture stands, as a share of its unit's height. */
  center?: number
  /**
   * Adds three blades near the foot of the picture, on the side of the track. Left out, it counts
   * as false and no grass is drawn.
   */
  grassMotif?: boolean
}

/** By unit id. */
export const PATH_CHAPTER_SCENES: Readonly<Record<string, PathChapterScene>> = {
  'mivelo:lesson:cd4e09115f92d0a23645916ffd6b85a6': {
    artworkId: 'greetings-poster',
    source: greetings,
    tone: 'warm',
  },
  'mivelo:lesson:8f5178521a82a8c3d43dbe4616e0dcce': {
    artworkId: 'swallow-and-lamb',
    source: swallowAndLamb,
    tone: 'outdoor',
  },
  'mivelo:lesson:66a9dcade030c766806a8209cb423992': {
    artworkId: 'route-map',
    source: routeMap,
    tone: 'neutral',
    groundTone: 'outdoor',
    facing: 'right',
    minWidth: 72,
    maxWidth: 108,
    center: 0.56,
  },
  'mivelo:lesson:ed57ed917683cbe73a5393b8ed98bdc6': {
    artworkId: 'blue-train',
    source: blueTrain,
    tone: 'outdoor',
    facing: 'right',
    maxWidth: 124,
    center: 0.43,
  },
  'mivelo:lesson:a6ad8d5362d9b4351393aacc2d6fb182': {
    artworkId: 'fox-soccer',
    source: foxSoccer,
    tone: 'warm',
    groundTone: 'neutral',
    facing: 'right',
    maxWidth: 116,
    grassMotif: true,
  },
  'mivelo:lesson:fba0f3f473a12c1f4cd84996fe8b1634': {
    artworkId: 'capybara-chopsticks',
    source: capybaraChopsticks,
    tone: 'neutral',
    facing: 'left',
    maxWidth: 112,
    center: 0.43,
  },
  'mivelo:lesson:8068df6d1b3994ff5092ef1e3cbc2315': {
    artworkId: 'color-swatches',
    source: colorSwatches,
    tone: 'neutral',
    maxWidth: 96,
    center: 0.55,
  },
  'mivelo:lesson:bbbbfa2e723f303ce8c618a7c5596000': {
    artworkId: 'tangerine',
    source: tangerine,
    tone: 'warm',
    groundTone: 'neutral',
    maxWidth: 114,
    center: 0.45,
  },
  'mivelo:lesson:81e15b8b62dd999425ca9253a298fd5a': {
    artworkId: 'fox-camera',
    source: foxCamera,
    tone: 'outdoor',
    facing: 'right',
    minWidth: 72,
    maxWidth: 112,
    center: 0.56,
  },
  'mivelo:lesson:915bac192136417bcdda1ed14f48b77a': {
    artworkId: 'hill-photo',
    source: hillPhoto,
    tone: 'outdoor',
    maxWidth: 100,
    center: 0.42,
  },
  'mivelo:lesson:91e611e26a372bd7e86804ecb05ba01e': {
    artworkId: 'rain-umbrella',
    source: rainUmbrella,
    tone: 'neutral',
    maxWidth: 106,
    center: 0.58,
  },
  'mivelo:lesson:4bcaaeb33feb01bd9c7d3ddf17880cad': {
    artworkId: 'capybara-boots',
    source: capybaraBoots,
    tone: 'neutral',
    facing: 'left',
    maxWidth: 126,
    center: 0.4,
  },
}
