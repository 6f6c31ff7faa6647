/*
 * Sorts the things beside the speaker into kinds, finds a place for each kind and gives back
 * functions that draw them. loadSubjects lays out one row per kind and orders the rows from back
 * to front; loadRole and loadThing load the pictures and return the drawing for a given second.
 * The kind settles the size, the ground line and the layer. The cues make a subject hop while its
 * word is said, through hop, which depends on nothing but the cues and the time.
 */
import { ACTS } from './acts.ts'
import { loadActor, ROLES } from './actor.ts'
import { emoji, shadow, slab, stamp, swing } from './canvas.ts'
import type { Pen } from './canvas.ts'
import type { Subject } from './directions.ts'

export const FLOOR_Y = 432
export const MIDDLE_X = 288

/** A subject, and the seconds at which its word is said. */
export type Cued = Subject & { cues: readonly number[] }
export type Draw = (pen: Pen, time: number) => void

type Kind = 'role' | 'sky' | 'large' | 'floor' | 'table' | 'under'
type Spot = { x: number; facing: number; crowded: boolean }

/**
 * Each name is a pattern that must match the whole picture name. That is why `bus` among the large
 * things leaves `bus-stop` to the floor.
 */
const anyOf = (names: string) => new RegExp(`^(${names.trim().split(/\s+/).join('|')})$`)
const IN_THE_SKY =
  anyOf(`sun sun-.* .*moon .*star cloud.* rainbow airplane.* fireworks bird butterfly
  snowflake rocket balloon dove globe.* .*oclock speech-balloon .*calendar`)
const LARGE = anyOf(`house.* school hospital .*-store .*building .*post-office bank hotel station
  .*castle tokyo-tower mount.* .*-mountain .*-tree .*train bus taxi automobile ship bicycle bed door elephant
  light-rail cityscape factory ferris-wheel hot-springs bathtub water-wave`)
const ON_THE_FLOOR = anyOf(`.*cat dog rabbit horse cow pig ewe turtle swan penguin monkey mouse
  .*chick snowman.* chair luggage .*-ball .*shoe .*boot guitar umbrella tulip sunflower seedling
  bus-stop package tent snail`)

const SIZES = { sky: 130, large: 220, floor: 150, table: 128, under: 84 }
const TABLE_TOP_Y = 346
const HOP = { seconds: 0.5, height: 26 }

/** How high the subject is above its place, because its word is being said. */
export function hop({ cues }: Cued, time: number): number {
  // Turns the time since a cue into a part of the hop. For a cue at 2 seconds, time 2.25 gives 0.5
  // and the full height of 26; outside a hop the sine of 0 gives 0.
  const since = cues.map((cue) => (time - cue) / HOP.seconds).find((part) => part > 0 && part < 1)
  return HOP.height * Math.sin(Math.PI * (since ?? 0))
}

/** Sets the subjects up beside the speaker, who is `facing` them: from the back to the front. */
export async function loadSubjects(subjects: readonly Cued[], facing: number): Promise<Draw[]> {
  const ofKind = (...kinds: Kind[]) => subjects.filter((each) => kinds.includes(kindOf(each)))
  // There is no room for both a table and another fox, so that fox holds the thing.
  const carried = ofKind('role').length > 0 ? ofKind('table')[0] : undefined
  const row = (members: readonly Cued[], middle: number, step: number) =>
    Promise.all(
      members.map((subject, at) => {
        // Centres the row on `middle`, however many members it has. Two large things facing 1 get
        // 100 - 55 and 100 + 55, so x is 333 and 443.
        const x = MIDDLE_X + facing * (middle + (at - (members.length - 1) / 2) * step)
        const spot = { x, facing, crowded: members.length > 1 }
        return kindOf(subject) === 'role'
          ? loadRole(subject, spot, carried)
          : loadThing(subject, spot)
      }),
    )
  const [onTable, under] = [carried ? [] : ofKind('table'), ofKind('under')]
  // The table is also set up when something lies under it and nothing stands on it.
  const table: Draw[] = onTable.length + under.length > 0 ? [(pen) => drawTable(pen, facing)] : []
  // Later entries cover earlier ones, so the things under and on the table must follow the table
  // itself.
  return [
    ...(await row(ofKind('sky'), 84, 120)),
    ...(await row(ofKind('large'), 100, 110)),
    ...(await row(ofKind('role', 'floor'), 108, 92)),
    ...table,
    ...(await row(under, 104, 70)),
    ...(await row(onTable, 104, 84)),
  ]
}

export const kindOf = (subject: Subject): Kind =>
  subject.picture in ROLES ? 'role' : kindOfThing(subject)

function kindOfThing({ picture, manner }: Subject): Exclude<Kind, 'role'> {
  // A manner that names a place outranks the picture's name. A name that fits none of the lists
  // ends up on the table.
  if (manner === 'sky' || manner === 'floor' || manner === 'table' || manner === 'under')
    return manner
  if (IN_THE_SKY.test(picture)) return 'sky'
  if (LARGE.test(picture)) return 'large'
  return ON_THE_FLOOR.test(picture) ? 'floor' : 'table'
}

async function loadRole(role: Cued, { x, facing, crowded }: Spot, carried?: Cued): Promise<Draw> {
  const actor = await loadActor(role.picture)
  const holds = carried && (await emoji(carried.picture))
  const scale = crowded ? 0.36 : 0.46
  return (pen, time) => {
    const lift = hop(role, time) * 2
    // A role waves while its own word is said, unless it holds something: then the hold pose wins
    // and the lift alone marks the word.
    const idle = lift > 0 ? ACTS.wave!.pose(time) : { tilt: 4 * swing(time, 3) }
    const pose = { ...(holds ? ACTS.hold!.pose(time) : idle), lift }
    // Turned around to look at the speaker. The shifted time keeps it from moving in step with the
    // speaker.
    actor(pen, { x, y: FLOOR_Y - 6, scale, facing: -facing, time: time + 0.7, pose, holds })
  }
}

async function loadThing(subject: Cued, { x, facing, crowded }: Spot): Promise<Draw> {
  const kind = kindOfThing(subject)
  const sprite = await emoji(subject.picture)
  const count = subject.manner === 'three' ? 3 : subject.manner === 'two' ? 2 : 1
  const stretch = subject.manner === 'big' ? 1.4 : subject.manner === 'small' ? 0.55 : 1
  // More copies are drawn smaller. Two things on a crowded table come to 128 * 0.72 * 0.7, about
  // 64.5 each.
  const size = SIZES[kind] * stretch * (crowded ? 0.72 : 1) * [1, 0.7, 0.52][count - 1]!
  const ground = {
    sky: 175,
    large: FLOOR_Y - 26,
    table: TABLE_TOP_Y + 2,
    floor: FLOOR_Y,
    under: FLOOR_Y,
  }[kind]
  return (pen, time) => {
    for (let at = 0; at < count; at += 1) {
      // Starts 50 units beyond its place and moves towards the speaker at 26 a second, passing its
      // place after about 1.9 seconds.
      const passed = subject.manner === 'pass' ? facing * (50 - 26 * time) : 0
      const middle = x + passed + (at - (count - 1) / 2) * size * 0.92
      // Copies hop one after the other, 0.12 seconds apart. Things in the sky also bob gently.
      const lift = hop(subject, time - at * 0.12) + (kind === 'sky' ? 5 * swing(time, 2.5) : 0)
      // The shadow ignores the lift and stays on the ground while the thing hops.
      if (kind !== 'sky') shadow(pen, middle, ground - 3, size * 0.85)
      stamp(pen, sprite, {
        x: middle,
        y: ground - size * 0.45 - lift,
        size,
        turn: kind === 'floor' ? 2.5 * swing(time + at, 1.9) : 0,
        // Animals and vehicles are drawn looking left. They should look at the speaker.
        flip: facing < 0 && (kind === 'floor' || subject.manner === 'pass'),
      })
    }
  }
}

function drawTable(pen: Pen, facing: number): void {
  const x = MIDDLE_X + facing * 104
  shadow(pen, x, FLOOR_Y - 2, 200)
  // With a width of 12, the legs span -80 to 80 and so stand evenly under the top.
  for (const leg of [-80, 68])
    slab(pen, '#a8703f', [x + leg, TABLE_TOP_Y, 12, FLOOR_Y - TABLE_TOP_Y], 4)
  slab(pen, '#c98d55', [x - 98, TABLE_TOP_Y - 4, 196, 17])
  slab(pen, '#e3ad74', [x - 98, TABLE_TOP_Y - 6, 196, 9])
}
