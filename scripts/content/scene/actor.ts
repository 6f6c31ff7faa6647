/*
 * Draws a fox in any role and pose. `loadActor` does the slow work once, turning tail, body and a
 * head for each pair of eyes and mouth into sprites, and returns a function that puts them
 * together for one moment. That function works in the 512-unit space of the drawing, with the feet
 * as its origin, and what it draws later lies on top. It keeps no state between calls: breathing,
 * tail and blinking follow from `time` alone.
 */
import { FOX_COLORS, foxBody, foxHead, foxTail } from '../../artwork/fox.ts'
import type { Pose } from './acts.ts'
import { emoji, oval, radians, shadow, spriteOf, stamp, swing } from './canvas.ts'
import type { Pen, Placement, Sprite } from './canvas.ts'

type Role = {
  coat?: { fur: string; shade: string; paw: string }
  /** A picture on the head or, below y 340, on the chest. */
  wears?: [string, Placement]
  spectacles?: boolean
  /**
   * A factor on the whole figure, 1 when left out.
   */
  height?: number
}

const GREY = { fur: '#9fb0cc', shade: '#8497b8', paw: '#55648a' }
const GOLD = { fur: '#f7bb57', shade: '#e9a338', paw: '#b9702a' }
const BROWN = { fur: '#c9793f', shade: '#b0622c', paw: '#743c1c' }

/** The people of our sentences are all foxes. */
export const ROLES: Record<string, Role> = {
  hero: {},
  friend: { coat: GREY },
  mother: { coat: GOLD, wears: ['cherry-blossom', { x: 368, y: 140, size: 110 }] },
  father: { coat: BROWN, wears: ['necktie', { x: 256, y: 394, size: 110 }], height: 1.06 },
  sister: { coat: GOLD, wears: ['ribbon', { x: 256, y: 116, size: 130 }], height: 0.86 },
  brother: { coat: BROWN, wears: ['billed-cap', { x: 256, y: 104, size: 190 }], height: 0.9 },
  kit: { coat: GOLD, height: 0.62 },
  tutor: { coat: BROWN, spectacles: true },
  pupil: { coat: GREY, wears: ['graduation-cap', { x: 256, y: 106, size: 210 }], height: 0.9 },
  doctor: { coat: GREY, wears: ['stethoscope', { x: 256, y: 400, size: 120 }] },
  clerk: { coat: GREY, wears: ['necktie', { x: 256, y: 394, size: 110 }] },
}

/**
 * Joined to the head's drawing, so the glasses tilt and nod with it.
 */
const SPECTACLES = `<g fill="#ffffff30" stroke="#3d3346" stroke-width="9"><circle cx="176" cy="232" r="52"/><circle cx="336" cy="232" r="52"/><path fill="none" d="M228 226 Q256 208 284 226"/></g>`

const EYES = ['open', 'happy', 'worried', 'down', 'closed'] as const
const MOUTHS = ['smile', 'open', 'flat'] as const
const DRAWING = { x: 0, y: 0, width: 512, height: 512 }
/**
 * The height in the drawing that lands on the appearance's `y`. Leaning and stretching leave this
 * point still.
 */
const FEET_Y = 487
/**
 * Closed for 0.12 of every 2.9 seconds, which is about three frames of 40 ms.
 */
const BLINK = { period: 2.9, from: 1.3, to: 1.42 }

export type Appearance = {
  /** Where its feet are. */
  x: number
  y: number
  scale: number
  /** 1 to face right, -1 to face left. */
  facing: number
  time: number
  pose: Pose
  speaking?: boolean
  holds?: Sprite
}

export type Actor = (pen: Pen, appearance: Appearance) => void

export async function loadActor(name: string): Promise<Actor> {
  // `name` must be a key of ROLES: any other throws here.
  const { coat, wears, spectacles, height = 1 } = ROLES[name]!
  const colors = { ...FOX_COLORS, ...coat }
  const part = (drawing: string) => spriteOf(drawing, DRAWING, 0.8)
  const tail = await part(foxTail(colors))
  // The feet are drawn apart, so that they can step.
  const body = await part(foxBody({ ...colors, paw: 'none' }))
  const worn = wears && (await emoji(wears[0]))
  // Keyed by eyes and mouth run together, such as `happyopen`. Drawing looks up the same key, so a
  // new expression has to be added to EYES or MOUTHS first.
  const heads = new Map<string, Sprite>()
  for (const eyes of EYES) {
    for (const mouth of MOUTHS)
      heads.set(
        eyes + mouth,
        await part(foxHead({ eyes, mouth, colors }) + (spectacles ? SPECTACLES : '')),
      )
  }

  return (pen, { x, y, scale, facing, time, pose, speaking, holds }) => {
    const { lift = 0, lean = 0, nod = 0, tilt = 0, stride = 0, held } = pose
    const whole = (sprite: Sprite) => pen.drawImage(sprite, 0, 0, 512, 512)
    // Drawn before the lift is applied, so it stays on the ground while the fox jumps.
    shadow(pen, x, y - 2, 290 * scale * height)
    pen.save()
    // These steps act on the drawing in reverse: feet to the origin, lean, size and mirror, then
    // out to the scene. The lift ignores `height`, so a small fox jumps as far as a tall one.
    // Breathing stretches it by up to 1.2 percent.
    pen.translate(x, y - lift * scale)
    pen.scale(facing * scale * height, scale * height * (1 + 0.012 * swing(time, 1.7)))
    pen.rotate(radians(lean))
    pen.translate(-256, -FEET_Y)

    // Facing left mirrors the whole space, so the held picture is mirrored once more and reads the
    // right way round.
    const drawHeld = () => holds && held && stamp(pen, holds, { ...held, flip: facing < 0 })
    if (held?.behind) drawHeld()
    turned(pen, [200, 450], 7 * swing(time, 1.3), () => {
      // Maps x to 512 - x, which puts the tail on the other side of the body.
      pen.transform(-1, 0, 0, 1, 512, 0)
      whole(tail)
    })
    whole(body)
    // A positive stride lifts this foot and a negative one the other: 0.5 puts this one at 458 and
    // leaves the other at 470.
    oval(pen, colors.paw, [204, 470 - 24 * Math.max(0, stride), 36, 17])
    oval(pen, colors.paw, [308, 470 - 24 * Math.max(0, -stride), 36, 17])
    // Worn on the chest, it goes under the head. The other kind is drawn inside the head's turn
    // below, so that it tilts along.
    if (worn && wears[1].y > 340) stamp(pen, worn, wears[1])
    turned(pen, [256, 330], tilt, () => {
      pen.translate(0, nod)
      whole(heads.get(eyesOf(pose, time) + (speaking ? 'open' : (pose.mouth ?? 'smile')))!)
      if (worn && wears[1].y <= 340) stamp(pen, worn, wears[1])
    })

    const paws = [pose.left ?? [196, 430], pose.right ?? [316, 430]] as const
    paws.forEach((paw, side) => drawArm(pen, colors, [side ? 326 : 186, 372], paw))
    // After the arms but before the paws, so that the paws seem to grip it.
    if (!held?.behind) drawHeld()
    for (const paw of paws) oval(pen, colors.paw, [...paw, 21])
    pen.restore()
  }
}

/**
 * Only open eyes blink; an expression the pose asks for is left alone.
 */
function eyesOf({ eyes = 'open' }: Pose, time: number): string {
  const moment = time % BLINK.period
  return eyes === 'open' && moment > BLINK.from && moment < BLINK.to ? 'closed' : eyes
}

function turned(pen: Pen, [x, y]: [number, number], degrees: number, draw: () => void): void {
  pen.save()
  pen.translate(x, y)
  pen.rotate(radians(degrees))
  pen.translate(-x, -y)
  draw()
  pen.restore()
}

function drawArm(
  pen: Pen,
  { fur, shade }: typeof GREY,
  [x, y]: [number, number],
  paw: readonly [number, number],
) {
  pen.lineCap = 'round'
  // The wide stroke goes first, so that 3.5 units of shade show on either side of the fur.
  for (const [color, width] of [
    [shade, 40],
    [fur, 33],
  ] as const) {
    pen.strokeStyle = color
    pen.lineWidth = width
    pen.beginPath()
    pen.moveTo(x, y)
    // The bend is the midpoint moved 14 outwards and 16 down: from (186, 372) to (196, 430) it is
    // (177, 417).
    pen.quadraticCurveTo((x + paw[0]) / 2 + Math.sign(x - 256) * 14, (y + paw[1]) / 2 + 16, ...paw)
    pen.stroke()
  }
}
