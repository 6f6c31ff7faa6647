import { animationFile } from './animationFile.ts'
import type { Animation, Keyframe } from './animationFile.ts'
import { clipSaveStar, goalConfetti, masterySuccess, streakFire } from './celebrations.ts'
import { COMPANION_ANIMATIONS } from './course/scenePictures.ts'
import { FOX_COLORS, foxArms, foxBody, foxHead, foxTail } from './fox.ts'
import { PLAY_BUTTON } from './pictures.ts'
import { around, svgParts } from './svgParts.ts'

/** Moves there and back, once in a loop or several times. */
const swing = (rest: number, turned: number, frames: number, times = 1): Keyframe[] =>
  Array.from({ length: times * 2 + 1 }, (_, index) => ({
    frame: Math.round((frames / (times * 2)) * index),
    value: index % 2 ? turned : rest,
  }))

/** By file below `assets/`. Each begins as its poster shows it. */
const ANIMATIONS: Record<string, Animation> = {
  ...COMPANION_ANIMATIONS,
  'animations/clip-play-button.riv': {
    width: 97,
    height: 46,
    framesPerSecond: 30,
    frames: 54,
    loop: true,
    parts: [
      ...svgParts(PLAY_BUTTON.veil),
      around(48.5, 23, svgParts(PLAY_BUTTON.arrow), {
        scaleX: swing(1, 1.16, 54),
        scaleY: swing(1, 1.16, 54),
      }),
    ],
  },
  'animations/clip-save-star.riv': clipSaveStar,
  'animations/goal-confetti.riv': goalConfetti,
  'animations/mastery-success.riv': masterySuccess,
  'animations/streak-fire.riv': streakFire,
  'mascot/exit-confirmation/fox-loop.riv': {
    width: 512,
    height: 512,
    framesPerSecond: 30,
    frames: 90,
    loop: true,
    parts: [
      {
        x: -16,
        y: 13,
        children: [
          around(330, 440, svgParts(foxTail(FOX_COLORS)), { rotation: swing(0, -9, 90, 2) }),
          around(256, 487, svgParts(foxBody(FOX_COLORS)), { scaleY: swing(1, 1.015, 90, 2) }),
          around(256, 330, svgParts(foxHead({ eyes: 'worried' })), { rotation: swing(-4, 5, 90) }),
          ...svgParts(foxArms('hold', FOX_COLORS)),
        ],
      },
    ],
  },
}

export const ANIMATION_FILES = Object.entries(ANIMATIONS).map(([file, animation]) => ({
  file,
  bytes: animationFile(animation),
}))
