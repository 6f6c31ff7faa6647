// Writes the runtime format of vector animations: a header, then objects one after the other, each
// a type, its properties and a 0. Objects name each other by their place in the artboard.

export type Keyframe = { frame: number; value: number; ease?: 'linear' | 'in-out' }

/** What can move. Angles are degrees. */
export type Tracks = Partial<
  Record<'x' | 'y' | 'rotation' | 'scaleX' | 'scaleY' | 'opacity', readonly Keyframe[]>
>

export type Placement = {
  x?: number
  y?: number
  rotation?: number
  scaleX?: number
  scaleY?: number
  opacity?: number
  tracks?: Tracks
}

/** A curve's point, with its handles before and after it. */
export type PathPoint = {
  x: number
  y: number
  before?: readonly [number, number]
  after?: readonly [number, number]
}

export type Shape = Placement & {
  paths: readonly { points: readonly PathPoint[]; closed: boolean }[]
  /** As #rrggbb or #rrggbbaa. */
  fill?: string
  stroke?: { color: string; width: number }
}

export type Group = Placement & { children: readonly Part[] }
export type Part = Shape | Group

export type Animation = {
  width: number
  height: number
  /** Drawn in order, the last one on top. */
  parts: readonly Part[]
  framesPerSecond: number
  frames: number
  loop: boolean
}

const TYPE = {
  artboard: 1,
  group: 2,
  shape: 3,
  curvePoint: 6,
  path: 16,
  color: 18,
  fill: 20,
  backboard: 23,
  stroke: 24,
  keyedObject: 25,
  keyedProperty: 26,
  ease: 28,
  keyframe: 30,
  animation: 31,
  stateMachine: 53,
  layer: 57,
  animationState: 61,
  anyState: 62,
  entryState: 63,
  exitState: 64,
  transition: 65,
}

/** Property numbers, and how their values are written. */
const PROPERTY = {
  name: [4, 'text'],
  parent: [5, 'count'],
  width: [7, 'decimal'],
  height: [8, 'decimal'],
  x: [13, 'decimal'],
  y: [14, 'decimal'],
  rotation: [15, 'decimal'],
  scaleX: [16, 'decimal'],
  scaleY: [17, 'decimal'],
  opacity: [18, 'decimal'],
  pointX: [24, 'decimal'],
  pointY: [25, 'decimal'],
  closed: [32, 'flag'],
  color: [37, 'color'],
  thickness: [47, 'decimal'],
  cap: [48, 'count'],
  join: [49, 'count'],
  object: [51, 'count'],
  property: [53, 'count'],
  animationName: [55, 'text'],
  framesPerSecond: [56, 'count'],
  duration: [57, 'count'],
  loop: [59, 'count'],
  x1: [63, 'decimal'],
  y1: [64, 'decimal'],
  x2: [65, 'decimal'],
  y2: [66, 'decimal'],
  frame: [67, 'count'],
  interpolation: [68, 'count'],
  interpolator: [69, 'count'],
  value: [70, 'decimal'],
  inRotation: [84, 'decimal'],
  inDistance: [85, 'decimal'],
  outRotation: [86, 'decimal'],
  outDistance: [87, 'decimal'],
  layerName: [138, 'text'],
  animationId: [149, 'count'],
  stateTo: [151, 'count'],
} as const

type Properties = Partial<Record<keyof typeof PROPERTY, string | number | boolean>>

const ROUND = 1
const INTERPOLATION = { linear: 1, cubic: 2 }

export function animationFile(animation: Animation): Uint8Array {
  const bytes: number[] = [
    ...new TextEncoder().encode('RIVE'),
    ...count(7),
    ...count(0),
    ...count(0),
    0,
  ]
  const write = (type: number, properties: Properties = {}) =>
    bytes.push(...object(type, properties))

  write(TYPE.backboard)
  write(TYPE.artboard, { name: 'Artboard', width: animation.width, height: animation.height })
  let objects = 1
  const add = (type: number, properties: Properties) => {
    write(type, properties)
    return objects++
  }
  const moving: { id: number; tracks: Tracks }[] = []

  const place = (part: Part, parent: number): void => {
    const { tracks, rotation = 0, ...placement } = pick(part)
    const id = add('children' in part ? TYPE.group : TYPE.shape, {
      parent,
      ...placement,
      rotation: radians(rotation),
    })
    if (tracks) moving.push({ id, tracks })
    if ('children' in part) placeAll(part.children, id)
    else drawShape(part, id)
  }
  // The runtime draws what comes first on top.
  const placeAll = (parts: readonly Part[], parent: number): void => {
    for (const part of parts.toReversed()) place(part, parent)
  }
  const drawShape = (shape: Shape, parent: number): void => {
    for (const { points, closed } of shape.paths) {
      const path = add(TYPE.path, { parent, closed })
      for (const point of points) add(TYPE.curvePoint, { parent: path, ...curvePoint(point) })
    }
    if (shape.fill) add(TYPE.color, { parent: add(TYPE.fill, { parent }), color: shape.fill })
    if (shape.stroke) {
      const { color, width } = shape.stroke
      const stroke = add(TYPE.stroke, { parent, thickness: width, cap: ROUND, join: ROUND })
      add(TYPE.color, { parent: stroke, color })
    }
  }
  placeAll(animation.parts, 0)
  const ease = add(TYPE.ease, { x1: 0.42, y1: 0, x2: 0.58, y2: 1 })

  write(TYPE.animation, {
    animationName: 'Preview',
    framesPerSecond: animation.framesPerSecond,
    duration: animation.frames,
    loop: animation.loop ? 1 : 0,
  })
  for (const { id, tracks } of moving) {
    write(TYPE.keyedObject, { object: id })
    for (const [name, keyframes] of Object.entries(tracks)) {
      write(TYPE.keyedProperty, { property: PROPERTY[name as keyof Tracks][0] })
      for (const { frame, value, ease: kind = 'in-out' } of keyframes) {
        const smooth = kind === 'in-out'
        write(TYPE.keyframe, {
          frame,
          interpolation: smooth ? INTERPOLATION.cubic : INTERPOLATION.linear,
          ...(smooth && { interpolator: ease }),
          value: name === 'rotation' ? radians(value) : value,
        })
      }
    }
  }
  write(TYPE.stateMachine, { animationName: 'Preview' })
  write(TYPE.layer, { layerName: 'Layer' })
  write(TYPE.animationState, { animationId: 0 })
  write(TYPE.anyState)
  write(TYPE.entryState)
  write(TYPE.transition, { stateTo: 0 })
  write(TYPE.exitState)
  return Uint8Array.from(bytes)
}

const pick = ({ x, y, rotation, scaleX, scaleY, opacity, tracks }: Placement): Placement => ({
  x,
  y,
  rotation,
  scaleX,
  scaleY,
  opacity,
  tracks,
})

function curvePoint({ x, y, before = [x, y], after = [x, y] }: PathPoint): Properties {
  const handle = ([toX, toY]: readonly [number, number]) => ({
    angle: Math.atan2(toY - y, toX - x),
    distance: Math.hypot(toX - x, toY - y),
  })
  const [into, out] = [handle(before), handle(after)]
  return {
    pointX: x,
    pointY: y,
    inRotation: into.angle,
    inDistance: into.distance,
    outRotation: out.angle,
    outDistance: out.distance,
  }
}

function object(type: number, properties: Properties): number[] {
  const written = Object.entries(properties).flatMap(([name, value]) => {
    if (value === undefined) return []
    const [key, kind] = PROPERTY[name as keyof typeof PROPERTY]
    return [...count(key), ...ENCODE[kind](value)]
  })
  return [...count(type), ...written, 0]
}

const ENCODE: Record<
  'text' | 'count' | 'decimal' | 'flag' | 'color',
  (value: string | number | boolean) => number[]
> = {
  text(value) {
    const letters = new TextEncoder().encode(String(value))
    return [...count(letters.length), ...letters]
  },
  count: (value) => count(Number(value)),
  decimal: (value) => [...new Uint8Array(new Float32Array([Number(value)]).buffer)],
  flag: (value) => [value ? 1 : 0],
  color(value) {
    const [red, green, blue, alpha] = [1, 3, 5, 7].map((at) =>
      parseInt(String(value).slice(at, at + 2) || 'ff', 16),
    )
    return [blue ?? 0, green ?? 0, red ?? 0, alpha ?? 255]
  },
}

/** Seven bits a byte, the lowest first. */
function count(value: number): number[] {
  const bytes: number[] = []
  for (let rest = value; ; rest = Math.floor(rest / 128)) {
    if (rest < 128) return [...bytes, rest]
    bytes.push((rest % 128) + 128)
  }
}

const radians = (degrees: number) => (degrees * Math.PI) / 180
