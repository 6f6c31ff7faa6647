/*
 * Prepares one shot of a scene and gives back a function that paints it at a given second. Loading
 * the land, the subjects and the actors happens once, in loadShot, so that painting a frame awaits
 * nothing. A frame is built from back to front: sky, land, subjects, speaker, with the weather
 * behind the land indoors and over the whole picture outdoors. If the act takes a subject, the
 * first one goes to the speaker, as something held, ridden or thought of, and the rest stand
 * beside.
 */
import { ACTS } from './acts.ts'
import type { Act } from './acts.ts'
import { loadActor } from './actor.ts'
import { createCanvas, emoji, oval, shadow, slab, spriteOf, stamp, swing } from './canvas.ts'
import type { Pen, Sprite } from './canvas.ts'
import type { Shot } from './directions.ts'
import { PLACES, WORLD } from './places.ts'
import { drawSky, drawWeather, LIGHTS } from './sky.ts'
import { FLOOR_Y, hop, kindOf, loadSubjects, MIDDLE_X } from './subjects.ts'
import type { Cued, Draw } from './subjects.ts'

export const PIXELS_PER_UNIT = 1.25
/** As far as the land reaches beyond the picture, to either side. */
const TRAVEL = 150

export type Staging = Omit<Shot, 'subjects'> & {
  /**
   * When the act takes a subject, that one must come first.
   */
  subjects: readonly Cued[]
  seconds: number
  /** 1 when the speaker stands on the left, -1 when on the right. */
  facing: number
  /** How much smaller the actors are, in a narrow picture. */
  zoom: number
  speaking(time: number): boolean
}

export async function loadShot(staging: Staging): Promise<Draw> {
  const { light, weather, facing, seconds, zoom } = staging
  const { indoors } = PLACES[staging.place]!
  const act = ACTS[staging.act]!
  const beside = staging.subjects.slice(act.takes ? 1 : 0)
  const land = await loadLand(staging)
  const subjects = await loadSubjects(beside, facing)
  // An empty list counts as alone too. Things in the sky leave the floor free, but a thought
  // bubble needs the other side of the picture.
  const alone = beside.every((each) => kindOf(each) === 'sky') && act.takes !== 'thought'
  const speaker = await loadSpeaker(staging, alone)
  // The land shifts by half of speed times seconds to either side, so this cap keeps it within
  // TRAVEL. A shot of 5 seconds allows 60 units a second, from -150 to 150.
  const speed = Math.min(act.speed ?? 0, (2 * TRAVEL) / seconds)

  return (pen, time) => {
    drawSky(pen, light, time)
    // Drawn before the land, so it shows just where the land's picture is transparent.
    if (weather && indoors) drawWeather(pen, weather, time)
    const passed = facing * speed * (time - seconds / 2)
    pen.drawImage(land, WORLD.x - passed, WORLD.y, WORLD.width, WORLD.height)
    pen.save()
    // Scales around the middle of the floor, which stays in place: with a zoom of 0.8, y = 432
    // becomes 345.6 + 86.4 = 432.
    pen.transform(zoom, 0, 0, zoom, MIDDLE_X * (1 - zoom), FLOOR_Y * (1 - zoom))
    for (const draw of [...subjects, speaker]) draw(pen, time)
    pen.restore()
    if (weather && !indoors) drawWeather(pen, weather, time)
  }
}

async function loadLand({ place, light }: Staging): Promise<Sprite> {
  const { drawing, things = [], indoors } = PLACES[place]!
  const canvas = createCanvas(WORLD.width * PIXELS_PER_UNIT, WORLD.height * PIXELS_PER_UNIT)
  const pen = canvas.getContext('2d')!
  pen.imageSmoothingQuality = 'high'
  // This comes before the scaling because it is placed in canvas pixels. What follows is placed in
  // world units.
  pen.drawImage(await spriteOf(drawing, WORLD, PIXELS_PER_UNIT), 0, 0)
  pen.scale(PIXELS_PER_UNIT, PIXELS_PER_UNIT)
  pen.translate(-WORLD.x, -WORLD.y)
  for (const [name, x, y, size] of things) stamp(pen, await emoji(name), { x, y, size })
  // The veil tints what is already painted and leaves the transparent parts open, so the sky still
  // shows through.
  pen.globalCompositeOperation = 'source-atop'
  // Indoors the lamps are on.
  pen.globalAlpha = indoors ? 0.35 : 1
  slab(pen, LIGHTS[light].veil, [WORLD.x, WORLD.y, WORLD.width, WORLD.height], 0)
  return canvas
}

async function loadSpeaker(staging: Staging, alone: boolean): Promise<Draw> {
  const { facing, subjects, speaking } = staging
  const act = ACTS[staging.act]!
  const actor = await loadActor(staging.speaker)
  const own = act.takes && subjects[0]
  if (act.takes && !own) throw new Error(`To ${staging.act} takes a subject`)
  const thing = own && (await emoji(own.picture))
  const sign = act.sign && (await emoji(act.sign))
  const riding = act.takes === 'vehicle'
  const scale = riding ? 0.42 : alone ? 0.6 : 0.5
  // Beside others, the speaker stands at 288 - 98 = 190 when facing is 1, and at 386 when it is
  // -1.
  const x = MIDDLE_X - facing * (alone ? (staging.act === 'show' ? 50 : 0) : 98)

  return (pen, time) => {
    const hopped = own ? hop(own, time) : 0
    const pose = act.pose(time)
    const jolt = 2.5 * swing(time, 0.36)
    const y = riding ? FLOOR_Y - 118 + jolt : FLOOR_Y + 6
    // The held thing swells instead of rising while its word is said, by up to 26 * 1.4 = 36.4.
    const held = pose.held && { ...pose.held, size: pose.held.size + hopped * 1.4 }
    if (act.cover === 'quilt')
      slab(pen, '#c5e6d4', [x - 250 * scale, y - 330 * scale, 500 * scale, 260 * scale], 40)
    actor(pen, {
      x,
      y,
      scale,
      facing,
      time,
      pose: { ...pose, held },
      speaking: speaking(time),
      holds: thing,
    })
    if (act.cover) drawCover(pen, act.cover, { x, y, scale, time })
    // Painted after the actor, so the vehicle hides the rider's lower part. Both share the same
    // jolt and so shake together.
    if (thing && riding) {
      shadow(pen, x, FLOOR_Y + 8, 250)
      stamp(pen, thing, { x, y: FLOOR_Y - 112 + jolt - hopped / 2, size: 270, flip: facing > 0 })
    }
    if (thing && act.takes === 'thought') drawThought(pen, thing, { facing, time, hopped })
    if (sign) {
      const [signX, signY] = [x + facing * 215 * scale, y - 455 * scale + 6 * swing(time, 1.1)]
      stamp(pen, sign, { x: signX, y: signY, size: 60, turn: 8 * swing(time, 1.6) })
    }
  }
}

function drawThought(
  pen: Pen,
  thing: Sprite,
  at: { facing: number; time: number; hopped: number },
) {
  const [x, y] = [MIDDLE_X + at.facing * 98, 160 + 4 * swing(at.time, 2.2)]
  // The whole bubble is painted twice, first 3 units wider in a faint dark, then in white, which
  // leaves a thin outline around the joined shape.
  for (const [color, rim] of [
    ['#00000014', 3],
    ['#ffffff', 0],
  ] as const) {
    oval(pen, color, [x - at.facing * 88, y + 122, 7 + rim])
    oval(pen, color, [x - at.facing * 68, y + 98, 12 + rim])
    for (let puff = 0; puff < 9; puff += 1) {
      // The shift of 2.25 is a quarter of 9, which sets the nine puffs around an oval. The large
      // white oval below fills its middle.
      oval(pen, color, [x + 62 * swing(puff, 9), y + 48 * swing(puff + 2.25, 9), 38 + rim])
    }
  }
  oval(pen, '#ffffff', [x, y, 60])
  stamp(pen, thing, { x, y, size: 122 + at.hopped })
}

function drawCover(
  pen: Pen,
  cover: NonNullable<Act['cover']>,
  { x, y, scale, time }: { x: number; y: number; scale: number; time: number },
) {
  const top = y - 100 * scale
  if (cover === 'quilt') {
    slab(pen, '#7fb2e5', [x - 270 * scale, top, 540 * scale, 125 * scale], 22)
    slab(pen, '#ffffff', [x - 276 * scale, top - 6, 552 * scale, 22], 11)
    // The remainder keeps its sign: dots -3 and -1 sit 6 higher, 1 and 3 sit 6 lower, and the even
    // ones stay level.
    for (let dot = -3; dot <= 3; dot += 1)
      oval(pen, '#d6e8fa', [x + dot * 70 * scale, top + 38 + (dot % 2) * 6, 5])
    return
  }
  for (const [color, depth] of [
    ['#7fd3ea', 0],
    ['#58bde2', 30],
  ] as const) {
    slab(pen, color, [WORLD.x, top + depth + 8, WORLD.width, 600], 0)
    for (let wave = 0; wave < 14; wave += 1) {
      oval(pen, color, [wave * 56 - 80 + 14 * swing(time + depth, 2), top + depth + 12, 36, 16])
    }
  }
}
