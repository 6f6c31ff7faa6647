// The fox in layers, for onboarding to move. Each covers the whole canvas of 599 x 656 with its part in place.
// Eyes and most arms are missing: the application draws them anew for every pose.
import { FOX_COLORS, foxBody, foxEar, foxSkull, foxSnout, foxTail, mirrored } from './fox.ts'
import type { Picture } from './pictures.ts'

const { fur, cream, blush, paw } = FOX_COLORS

/** From the units of the drawing to where the head stands on the canvas. */
const onNeck = (part: string) => `<g transform="translate(44 28)">${part}</g>`

const ear = `<g transform="translate(176 170) scale(1.08 1.2) translate(-170 -170)">${foxEar(FOX_COLORS)}</g>`

/** It begins below the eyes: their lids are of fur. */
const MUZZLE =
  'M60 258 C100 256 126 268 152 281 C180 292 214 290 234 276 C246 266 266 266 278 276 C298 290 332 292 360 281 C386 268 412 256 452 258 C440 306 368 350 256 350 C144 350 72 306 60 258 Z'
/** Parts the chin from a white card. */
const EDGE = '#f9d9bb'

const head = `
  ${foxSkull(FOX_COLORS)}
  <path fill="${EDGE}" transform="translate(0 5)" d="${MUZZLE}"/>
  <path fill="${cream}" d="${MUZZLE}"/>
  ${mirrored(`<ellipse fill="${blush}" opacity=".75" cx="142" cy="300" rx="23" ry="12"/>`)}
  <g transform="translate(0 3)">${foxSnout('smile', FOX_COLORS)}</g>`

/** A little darker than the arms, which move in front of it without an outline. */
const BEHIND = { ...FOX_COLORS, fur: '#f5751a', cream: '#ffedda' }

const LAYERS = {
  tail: `<g transform="translate(-26 -6) scale(1.2 1.24)">${foxTail(BEHIND)}</g>`,
  'arm-right': `
    <path fill="none" stroke="${fur}" stroke-width="44" stroke-linecap="round" d="M367 406 Q418 446 424 488"/>
    <ellipse fill="${paw}" cx="426" cy="510" rx="25" ry="32" transform="rotate(-6 426 510)"/>`,
  torso: `<g transform="translate(299.5 626) scale(1.12 1.46) translate(-256 -487)">${foxBody(BEHIND)}</g>`,
  'ear-left': onNeck(ear),
  'ear-right': onNeck(`<g transform="matrix(-1 0 0 1 512 0)">${ear}</g>`),
  head: onNeck(head),
}

export const FOX_RIG_PICTURES = Object.entries(LAYERS).map(([name, part]): Picture => ({
  file: `onboarding/rig/${name}.png`,
  width: 599,
  height: 656,
  draw: () => `<svg viewBox="0 0 599 656">${part}</svg>`,
}))
