import { palette, sharedColors } from '../../src/ui/theme/colors.ts'
import { FLAMES, MASTERY_MARK, SAVED_STAR } from './celebrations.ts'
import { NODE_PICTURES } from './course/nodePictures.ts'
import { SCENE_PICTURES } from './course/scenePictures.ts'
import { CREEK_PICTURES } from './creek.ts'
import { FOX_COLORS, fox, foxHead } from './fox.ts'
import { FOX_RIG_PICTURES } from './foxRig.ts'

export type Picture = {
  /** Below `assets/`. */
  file: string
  /** In pixels. */
  width: number
  height: number
  /** One drawing, or what stands at each moment of a loop from 0 to 1. */
  draw: (moment: number) => string
  loop?: { frames: number; frameMs: number }
  /** It has few colours, and no part that shows what lies behind. */
  plain?: boolean
}

const white = palette['--palette-white']
const ink = palette['--palette-ink']
const gold = sharedColors['--color-onboarding-gold']

/** The fox with its feet on a line, its middle at `x`. */
const placed = (drawing: string, at: { x: number; ground: number; scale: number }) =>
  `<g transform="translate(${at.x - 256 * at.scale} ${at.ground - 487 * at.scale}) scale(${at.scale})">${drawing}</g>`

/** A square of 512 units, so that shares of the side are easy to read. */
const square = (drawing: string) => `<svg viewBox="0 0 512 512">${drawing}</svg>`

/** A four-pointed spark around a point. */
const spark = (x: number, y: number, size: number, color: string, opacity = 1) =>
  `<path fill="${color}" opacity="${opacity}" transform="translate(${x} ${y}) scale(${size / 10})" d="M0 -10 Q1.4 -1.4 10 0 Q1.4 1.4 0 10 Q-1.4 1.4 -10 0 Q-1.4 -1.4 0 -10 Z"/>`

const book = `
  <path fill="${FOX_COLORS.paw}" d="M160 376 Q208 362 256 380 Q304 362 352 376 L352 448 Q304 436 256 452 Q208 436 160 448 Z"/>
  <path fill="${white}" d="M168 370 Q210 356 256 374 L256 444 Q210 428 168 440 Z"/>
  <path fill="#f4ece2" d="M344 370 Q302 356 256 374 L256 444 Q302 428 344 440 Z"/>
  <path fill="none" stroke="#e3d6c8" stroke-width="5" stroke-linecap="round" d="M184 386 Q212 378 238 388 M184 402 Q206 396 222 400 M328 386 Q300 378 274 388"/>
  <path fill="${sharedColors['--color-course-streak-base']}" d="M314 360 L340 364 L340 482 L327 469 L314 482 Z"/>`

const phone = `
  <g transform="rotate(-3 256 400)">
    <rect fill="${sharedColors['--color-onboarding-tablet-shell']}" x="212" y="346" width="88" height="116" rx="15"/>
    <rect fill="${sharedColors['--color-onboarding-tablet-rim']}" x="217" y="351" width="78" height="106" rx="11"/>
    <circle fill="${sharedColors['--color-onboarding-tablet-camera']}" cx="232" cy="367" r="8"/>
    <circle fill="${sharedColors['--color-launch-surface']}" cx="232" cy="367" r="3"/>
  </g>`

/** Readable over any picture: white on a veil of ink. */
export const PLAY_BUTTON = {
  veil: `<rect x="16.5" y="1" width="64" height="44" rx="22" fill="${ink}" opacity="0.5"/>`,
  arrow: `<path fill="${white}" stroke="${white}" stroke-width="5" d="M42.5 14.5 L58 23 L42.5 31.5 Z" stroke-linejoin="round"/>`,
}

/** A word card with a question on it. */
const questionCard = `
  <g transform="translate(356 472) rotate(7)">
    <rect fill="${white}" stroke="${sharedColors['--color-onboarding-peach-soft']}" stroke-width="6" x="-58" y="-146" width="116" height="146" rx="18"/>
    <path fill="none" stroke="${FOX_COLORS.iris}" stroke-width="15" stroke-linecap="round" d="M-22 -96 C-22 -124 24 -124 23 -95 C22 -76 0 -76 0 -56"/>
    <circle fill="${FOX_COLORS.iris}" cx="0" cy="-32" r="9"/>
  </g>`

/** Watching a clip: the head nods to it, the tail keeps time, sparks rise from the screen. */
function foxWithPhone(moment: number): string {
  const swing = Math.sin(moment * 2 * Math.PI)
  const blinks = moment > 0.55 && moment < 0.7
  const rising = [0, 0.34, 0.67].map((start, index) => {
    const age = (moment + start) % 1
    const x = [96, 616, 130][index] ?? 0
    return spark(x, 330 - age * 190, [17, 21, 12][index] ?? 0, gold, Math.sin(age * Math.PI))
  })
  const figure = fox({
    eyes: blinks ? 'closed' : 'down',
    tilt: swing * 2.5,
    tail: swing * 5,
    arms: 'hold',
    held: phone,
  })
  return `<svg viewBox="0 0 711.6 512">${rising.join('')}${placed(figure, { x: 348, ground: 500, scale: 0.98 })}</svg>`
}

const GREY_FOX = {
  fur: '#bdb9b6',
  shade: '#a5a19f',
  cream: '#f3f2ef',
  paw: '#8b8785',
  line: '#726e6c',
  iris: '#a5a19f',
  pupil: '#565250',
  blush: '#dedbd8',
}

const crown = `
  <path fill="${gold}" stroke="${sharedColors['--color-onboarding-gold-deep']}" stroke-width="10" stroke-linejoin="round" d="M190 140 L174 46 L222 82 L256 20 L290 82 L338 46 L322 140 Q256 122 190 140 Z"/>
  <circle fill="${white}" cx="256" cy="98" r="11"/>`

/** The head alone: in the memory ladder's ring there are only a few points of room. */
const portrait = (name: string, head: string): Picture => ({
  file: `recall/charge/fox-${name}.png`,
  width: 184,
  height: 184,
  draw: () => `<svg viewBox="52 -12 408 408">${head}</svg>`,
})

/** An icon's last frame, with the room that its burst needs. */
const iconPoster = (name: string, icon: string): Picture => ({
  file: `animations/${name}-poster.webp`,
  width: 280,
  height: 280,
  draw: () => `<svg viewBox="0 0 140 140">${icon}</svg>`,
})

/** On a screen of 850 points in height it is as large as `imageWidth` in app.json says, and on others nearly so. */
const SPLASH_DISC = 560

const splashFox = `
  <circle cx="330" cy="330" r="330" fill="${sharedColors['--color-onboarding-card-rim']}"/>
  <clipPath id="disc"><path d="M-390 -950 H1050 V330 H660 A330 330 0 0 1 0 330 H-390 Z"/></clipPath>
  <g clip-path="url(#disc)">${placed(fox({ eyes: 'happy', mouth: 'open' }), { x: 322, ground: 638, scale: 1.2 })}</g>`

const iconFox = `
  <circle cx="256" cy="256" r="214" fill="${sharedColors['--color-onboarding-card-rim']}"/>
  <g transform="translate(41 82) scale(0.84)">${foxHead({ eyes: 'happy', mouth: 'open' })}</g>`

/** White is seen, black is cut out. */
const STENCIL = {
  fur: '#fff',
  shade: '#fff',
  cream: '#fff',
  paw: '#fff',
  line: '#000',
  iris: '#000',
  pupil: '#000',
  blush: '#fff',
}

export const PICTURES: readonly Picture[] = [
  ...NODE_PICTURES,
  ...SCENE_PICTURES,
  ...CREEK_PICTURES,
  ...FOX_RIG_PICTURES,
  {
    // Covers screens of any shape: whatever is cut away is plain.
    file: 'brand/splash-screen.png',
    plain: true,
    width: 1440,
    height: 2560,
    draw: () => `<svg viewBox="0 0 1440 2560">
      <rect width="1440" height="2560" fill="${sharedColors['--color-launch-surface']}"/>
      <g transform="translate(${720 - SPLASH_DISC / 2} ${1280 - SPLASH_DISC / 2}) scale(${SPLASH_DISC / 660})">${splashFox}</g>
    </svg>`,
  },
  {
    // Android shows no larger picture than this disc, before the application can draw the one above.
    file: 'brand/splash-fox.png',
    width: 768,
    height: 768,
    draw: () => `<svg viewBox="0 0 660 660">${splashFox}</svg>`,
  },
  {
    // The system draws only its outline, in a colour of its own.
    file: 'brand/notification-icon.png',
    width: 96,
    height: 96,
    draw: () => `<svg viewBox="28 -30 456 456">
      <mask id="head">${foxHead({ eyes: 'happy', mouth: 'open', colors: STENCIL })}</mask>
      <rect width="512" height="512" fill="${white}" mask="url(#head)"/>
    </svg>`,
  },
  {
    file: 'brand/app-icon.png',
    width: 1024,
    height: 1024,
    draw: () =>
      square(`<rect width="512" height="512" fill="${sharedColors['--color-launch-surface']}"/>
        ${iconFox}`),
  },
  {
    // Android cuts a third of each side away in all, and moves the rest over a ground of its own.
    file: 'brand/adaptive-icon.png',
    width: 1024,
    height: 1024,
    draw: () => `<svg viewBox="-128 -128 768 768">${iconFox}</svg>`,
  },
  {
    // The ground line and the card stand where the shadows of the completion stage are drawn.
    file: 'mascot/oops-card.png',
    width: 480,
    height: 480,
    draw: () =>
      square(
        placed(fox({ eyes: 'worried', mouth: 'flat', tilt: 5 }), {
          x: 0.46 * 512,
          ground: 0.87 * 512,
          scale: 0.86,
        }) + questionCard,
      ),
  },
  {
    file: 'course-exit/bookmark-fox.png',
    width: 480,
    height: 480,
    draw: () =>
      square(
        placed(fox({ eyes: 'down', arms: 'hold', held: book }), {
          x: 0.46 * 512,
          ground: 0.94 * 512,
          scale: 0.94,
        }),
      ),
  },
  {
    file: 'recall/completion-fox.png',
    width: 480,
    height: 480,
    draw: () =>
      square(
        placed(fox({ eyes: 'happy', mouth: 'open', arms: 'cheer', tilt: -3, tail: 4 }), {
          x: 0.51 * 512,
          ground: 0.92 * 512,
          scale: 0.98,
        }),
      ),
  },
  portrait('attentive-gray', foxHead({ colors: GREY_FOX })),
  portrait('attentive', foxHead({})),
  portrait('happy', foxHead({ eyes: 'happy', mouth: 'open' })),
  portrait('crowned', foxHead({ eyes: 'happy', mouth: 'open' }) + crown),
  iconPoster('clip-save-star', SAVED_STAR),
  { ...iconPoster('streak-fire', FLAMES.join('')), width: 600, height: 600 },
  iconPoster('mastery-success', MASTERY_MARK.disc + MASTERY_MARK.check),
  {
    file: 'course-entry/fox-phone-poster.webp',
    width: 738,
    height: 531,
    draw: () => foxWithPhone(0),
  },
  {
    file: 'course-entry/fox-phone-loop.webp',
    width: 738,
    height: 531,
    draw: foxWithPhone,
    loop: { frames: 16, frameMs: 110 },
  },
  {
    file: 'mascot/exit-confirmation/fox-poster.webp',
    width: 480,
    height: 480,
    draw: () =>
      square(
        placed(fox({ eyes: 'worried', arms: 'hold', tilt: -4 }), { x: 240, ground: 500, scale: 1 }),
      ),
  },
  {
    file: 'animations/clip-play-button-poster.webp',
    width: 388,
    height: 184,
    draw: () => `<svg viewBox="0 0 97 46">${PLAY_BUTTON.veil}${PLAY_BUTTON.arrow}</svg>`,
  },
]
