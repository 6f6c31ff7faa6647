// The fox, drawn once: 512 x 512 units, feet on the line at 487. Every picture of it is put together from these parts.
import { sharedColors } from '../../src/ui/theme/colors.ts'

/**
 * Each part function takes its colours from such a set, so the same outlines serve the usual fox,
 * the grey one and the black and white stencil in pictures.ts. No field is optional: a set that
 * lacks one doesn't compile.
 */
type FoxColors = {
  fur: string
  shade: string
  cream: string
  paw: string
  line: string
  iris: string
  pupil: string
  blush: string
}

export const FOX_COLORS: FoxColors = {
  fur: sharedColors['--color-onboarding-fox-fur'],
  shade: '#ef6b12',
  cream: sharedColors['--color-onboarding-card-rim'],
  paw: sharedColors['--color-onboarding-fox-mitten'],
  line: sharedColors['--color-onboarding-fox-outline'],
  iris: sharedColors['--color-onboarding-fox-iris'],
  pupil: sharedColors['--color-onboarding-fox-pupil'],
  blush: '#ffb38f',
}

/**
 * Every field may be left out. `fox` fills in tilt, tail, arms and held, `foxHead` the eyes and
 * mouth, and both fall back to `FOX_COLORS` on their own, so another default for the colours has
 * to go into both.
 */
export type FoxPose = {
  eyes?: 'open' | 'happy' | 'worried' | 'down' | 'closed'
  mouth?: 'smile' | 'open' | 'flat'
  /** Degrees by which the head leans to the viewer's right. */
  tilt?: number
  /** Degrees by which the tail swings up. */
  tail?: number
  /** What the paws do; drawn in front of the body. */
  arms?: keyof typeof ARMS | 'none'
  /** Drawn between body and paws, for something held. */
  held?: string
  /**
   * Replaces the whole set, nothing is merged: to change one colour, spread `FOX_COLORS` first, as
   * foxRig.ts does.
   */
  colors?: FoxColors
}

/**
 * Gives a fragment without an svg element, for the caller to place and scale. Later parts cover
 * earlier ones: tail, body, head, the held thing and then the arms, so that the paws lie over a
 * book or a phone.
 */
export function fox(pose: FoxPose = {}): string {
  const { tilt = 0, tail = 0, arms = 'rest', held = '', colors = FOX_COLORS } = pose
  // SVG turns clockwise for a positive angle. `tilt` goes in as it is, around the neck at 256 330.
  // `tail` is negated, because the tail lies on the right, where a counterclockwise turn lifts it:
  // 5 becomes rotate(-5 330 440).
  return `
    <g transform="rotate(${-tail} 330 440)">${foxTail(colors)}</g>
    ${foxBody(colors)}
    <g transform="rotate(${tilt} 256 330)">${foxHead(pose)}</g>
    ${held}
    ${arms === 'none' ? '' : foxArms(arms, colors)}`
}

/**
 * The shade repeats the first curve of the fur, and the cream tip starts at the fur's own point
 * 448 276. If one outline changes, the others must follow, or their edges come apart.
 */
export function foxTail({ fur, cream, shade }: FoxColors): string {
  return `
    <path fill="${fur}" d="M290 474 C372 492 474 478 488 392 C496 342 478 304 448 276 C444 308 426 324 408 344 C384 372 380 414 330 426 Z"/>
    <path fill="${shade}" opacity=".5" d="M290 474 C372 492 474 478 488 392 C466 442 384 462 300 452 Z"/>
    <path fill="${cream}" d="M448 276 C478 304 496 342 489 386 C476 384 474 364 459 368 C448 370 444 356 430 360 C419 362 410 354 404 349 C424 326 444 308 448 276 Z"/>`
}

/**
 * The feet set the ground: 470 + 17 = 487, the height that `placed` in pictures.ts brings to its
 * `ground`. The upper shade comes after the cream, so that it darkens the chest too.
 */
export function foxBody({ fur, cream, paw, shade }: FoxColors): string {
  return `
    <path fill="${fur}" d="M256 300 C330 300 352 372 356 428 C358 466 334 484 256 484 C178 484 154 466 156 428 C160 372 182 300 256 300 Z"/>
    <path fill="${shade}" opacity=".45" d="M156 428 C154 466 178 484 256 484 C334 484 358 466 356 428 C346 462 300 468 256 468 C212 468 166 462 156 428 Z"/>
    <path fill="${cream}" d="M256 322 C300 322 312 352 308 392 C304 428 284 446 256 446 C228 446 208 428 204 392 C200 352 212 322 256 322 Z"/>
    <path fill="${shade}" opacity=".6" d="M176 344 C200 372 312 372 336 344 C330 330 300 320 256 320 C212 320 182 330 176 344 Z"/>
    <ellipse fill="${paw}" cx="204" cy="470" rx="36" ry="17"/>
    <ellipse fill="${paw}" cx="308" cy="470" rx="36" ry="17"/>`
}

/** The line of the left arm, and where its paw is. */
const ARMS = {
  rest: ['M186 364 C174 390 180 414 198 426', 201, 428],
  hold: ['M184 362 C172 390 188 410 214 410', 218, 408],
  cheer: ['M180 384 C146 384 118 366 102 338', 99, 332],
} as const

/**
 * 'none' has no entry in `ARMS`, so `fox` sorts it out before calling.
 */
export function foxArms(pose: keyof typeof ARMS, { fur, paw, shade }: FoxColors): string {
  const [reach, x, y] = ARMS[pose]
  // The same line twice, 40 wide in shade and then 33 wide in fur, which leaves a rim of 3.5 on
  // either side.
  const arm = `
    <path fill="none" stroke="${shade}" stroke-width="40" stroke-linecap="round" d="${reach}"/>
    <path fill="none" stroke="${fur}" stroke-width="33" stroke-linecap="round" d="${reach}"/>
    <circle fill="${paw}" cx="${x}" cy="${y}" r="20"/>`
  // The mirror sends x to 512 - x: the resting paw at 201 gets its twin at 311.
  return `<g>${arm}</g><g transform="matrix(-1 0 0 1 512 0)">${arm}</g>`
}

/**
 * Takes only eyes, mouth and colours from the pose; the tilt is up to `fox`. The ears come first
 * because the skull has to cover their roots, eyes and snout last because they lie on fur and
 * cream.
 */
export function foxHead({ eyes = 'open', mouth = 'smile', colors = FOX_COLORS }: FoxPose): string {
  const { cream, blush } = colors
  return `
    ${mirrored(foxEar(colors))}
    ${foxSkull(colors)}
    <path fill="${cream}" d="M60 258 C96 262 122 236 160 234 C206 232 232 262 256 284 C280 262 306 232 352 234 C390 236 416 262 452 258 C440 306 368 350 256 350 C144 350 72 306 60 258 Z"/>
    ${mirrored(`<ellipse fill="${blush}" opacity=".75" cx="132" cy="288" rx="25" ry="14"/>`)}
    ${foxEyes(eyes, colors)}
    ${foxSnout(mouth, colors)}`
}

/** The left one. */
export function foxEar({ fur, paw, cream }: FoxColors): string {
  // Each stroke has the colour of its own fill. With round joins it softens the corners and widens
  // the shape by half the stroke: 7 units for fur and tip, 4 for the cream.
  return `
    <path fill="${fur}" stroke="${fur}" stroke-width="14" stroke-linejoin="round" d="M122 214 C98 160 94 100 112 50 C156 68 200 104 222 142 L200 200 Z"/>
    <path fill="${paw}" stroke="${paw}" stroke-width="14" stroke-linejoin="round" d="M100 113 C101 88 105 68 112 50 C130 57 148 68 164 80 C146 84 122 94 100 113 Z"/>
    <path fill="${cream}" stroke="${cream}" stroke-width="8" stroke-linejoin="round" d="M126 172 C122 144 122 120 128 102 C150 114 170 130 184 148 Z"/>`
}

/**
 * The cheeks end at 60 258 and 452 258, points that the cream in `foxHead` and the muzzle in
 * foxRig.ts share. Move them together.
 */
export function foxSkull({ fur, shade }: FoxColors): string {
  return `
    <path fill="${fur}" d="M256 116 C344 116 402 160 410 224 C414 242 430 254 452 258 C430 292 368 340 256 340 C144 340 82 292 60 258 C82 254 98 242 102 224 C110 160 168 116 256 116 Z"/>
    <path fill="${shade}" opacity=".35" d="M256 116 C268 116 280 117 291 119 C282 140 268 156 256 166 C244 156 230 140 221 119 C232 117 244 116 256 116 Z"/>`
}

/**
 * The nose reaches down to 256 298, where the strokes of the smiling and the flat mouth begin.
 */
export function foxSnout(mouth: NonNullable<FoxPose['mouth']>, { pupil, line }: FoxColors): string {
  return `
    <path fill="${pupil}" stroke="${pupil}" stroke-width="8" stroke-linejoin="round" d="M240 280 C250 276 262 276 272 280 C270 290 262 296 256 298 C250 296 242 290 240 280 Z"/>
    ${foxMouth(mouth, line)}`
}

function foxEyes(eyes: NonNullable<FoxPose['eyes']>, { pupil, iris, line }: FoxColors): string {
  const arc = (d: string) =>
    mirrored(
      `<path fill="none" stroke="${pupil}" stroke-width="11" stroke-linecap="round" d="${d}"/>`,
    )
  // y grows downwards, so handles at 216 bend the arc up from its ends at 240. For closed eyes
  // they lie below the ends, and the arc sags.
  if (eyes === 'happy') return arc('M150 240 C158 216 192 216 200 240')
  if (eyes === 'closed') return arc('M150 228 C158 248 192 248 200 228')
  // Looking down lowers the eye by 8 and flattens it from 29 to 24: it spans 216 to 264 instead of
  // 203 to 261.
  const look = eyes === 'down' ? 8 : 0
  // Drawn once for each side and not mirrored, to keep the large glint on the right in both eyes:
  // at 184 and 344. A mirror would put the second at 328.
  const eye = (x: number) => `
    <ellipse fill="${pupil}" cx="${x}" cy="${232 + look}" rx="23" ry="${eyes === 'down' ? 24 : 29}"/>
    <path fill="${iris}" d="M${x - 17} ${242 + look} C${x - 13} ${264 + look} ${x + 13} ${264 + look} ${x + 17} ${242 + look} C${x + 9} ${252 + look} ${x - 9} ${252 + look} ${x - 17} ${242 + look} Z"/>
    <circle fill="#ffffff" cx="${x + 8}" cy="${220 + look}" r="8.5"/>
    <circle fill="#ffffff" cx="${x - 8}" cy="${238 + look}" r="4"/>`
  // Worried is the open eye with brows that rise towards the middle, from 190 to 176.
  const brow =
    eyes === 'worried'
      ? mirrored(
          `<path fill="none" stroke="${line}" stroke-width="9" stroke-linecap="round" d="M148 190 C160 182 176 176 192 176"/>`,
        )
      : ''
  return eye(176) + eye(336) + brow
}

function foxMouth(mouth: NonNullable<FoxPose['mouth']>, line: string): string {
  const stroke = `fill="none" stroke="${line}" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"`
  // The ends at 318 lie lower than the handles at 308, so the corners droop slightly.
  if (mouth === 'flat')
    return `<path ${stroke} d="M256 298 L256 308 M238 318 C248 308 264 308 274 318"/>`
  // The tongue has to follow the dark fill; both reach down to 338.
  if (mouth === 'open')
    return `<path fill="${line}" d="M232 308 C246 314 266 314 280 308 C280 328 270 338 256 338 C242 338 232 328 232 308 Z"/>
      <path fill="#ff9c86" d="M243 329 C248 323 264 323 269 329 C266 335 261 338 256 338 C251 338 246 335 243 329 Z"/>`
  return `<path ${stroke} d="M256 298 L256 306 M230 308 C234 320 250 320 256 307 C262 320 278 320 282 308"/>`
}

/** The part, and its mirror image on the other side of the face. */
export const mirrored = (part: string) => `${part}<g transform="matrix(-1 0 0 1 512 0)">${part}</g>`
