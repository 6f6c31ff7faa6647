/*
 * Reads SVG text into a tree of parts for an animation. `svgParts` walks the tags with a stack of
 * open groups: a group goes through `transformed`, any other element through `shape`, which gets
 * its outline from `pathPoints` or `roundedBox`. Outlines end up as points whose handles, `before`
 * and `after`, are absolute positions, not offsets from the point.
 */
import type { Part, PathPoint, Shape, Tracks } from './animationFile.ts'

/** Turns one of our SVG drawings into parts that can be animated. Knows as much of SVG as we draw with. */
export function svgParts(svg: string): Part[] {
  const root: Part[] = []
  // The child lists of the groups still open, the innermost last.
  const open = [root]
  for (const [, closing, name = '', text = '', empty] of svg.matchAll(
    /<(\/?)(\w+)((?:\s+[\w-]+="[^"]*")*)\s*(\/?)>/g,
  )) {
    // Any closing tag ends a group, so shapes have to be self-closing: a separate closing tag for
    // a path would pop the group around it.
    if (closing) {
      open.pop()
      continue
    }
    const attributes = Object.fromEntries(
      [...text.matchAll(/([\w-]+)="([^"]*)"/g)].map(([, key, value]) => [key, value]),
    )
    const siblings = open.at(-1) ?? root
    if (name === 'g') {
      const children: Part[] = []
      // The list enters the tree empty and is filled by the tags that follow, so `transformed`
      // must hold on to this very array, not a copy.
      siblings.push(transformed(attributes.transform, children))
      // A self-closing group has no closing tag that would pop it.
      if (!empty) open.push(children)
    } else {
      siblings.push(shape(name, attributes))
    }
  }
  return root
}

/** Parts that turn and grow around a point. */
export const around = (x: number, y: number, children: readonly Part[], tracks: Tracks): Part => ({
  x,
  y,
  tracks,
  children: [{ x: -x, y: -y, children }],
})

type Attributes = Record<string, string | undefined>

function transformed(transform: string | undefined, children: Part[]): Part {
  const [, kind, list = ''] = /^(\w+)\(([^)]*)\)$/.exec(transform ?? '') ?? []
  const [a = 0, b = 0, c = 0, d = 0, e = 0, f = 0] = list.split(/[\s,]+/).map(Number)
  // A turn around a point: the part stands at the pivot and its children are shifted back by as
  // much. rotate(5 256 330) gives x 256, y 330, and an inner part at -256, -330. Without a pivot
  // both are 0.
  if (kind === 'rotate') return { x: b, y: c, rotation: a, children: [{ x: -b, y: -c, children }] }
  // Covers the mirror of fox.ts: matrix(-1 0 0 1 512 0) becomes scaleX -1 and x 512. With b or c
  // set it would slant or turn, which these fields can't hold, and it throws below.
  if (kind === 'matrix' && b === 0 && c === 0) return { scaleX: a, scaleY: d, x: e, y: f, children }
  if (kind) throw new Error(`Can't animate what is drawn with ${transform}`)
  return { children }
}

function shape(name: string, attributes: Attributes): Shape {
  const number = (key: string) => Number(attributes[key] ?? 0)
  const paint = (color?: string) => (color && color !== 'none' ? color : undefined)
  const stroke = paint(attributes.stroke)
  // An opacity of 0 stays 0; only a missing one becomes undefined.
  const looks = {
    fill: paint(attributes.fill),
    stroke: stroke ? { color: stroke, width: number('stroke-width') } : undefined,
    opacity: attributes.opacity === undefined ? undefined : number('opacity'),
  }
  if (name === 'path') return { ...looks, paths: pathPoints(attributes.d ?? '') }
  // The outline lies around 0 0, with the centre in x and y. Since the radii are half the box, its
  // straight sides shrink to nothing and neighbouring corners meet.
  if (name === 'circle' || name === 'ellipse') {
    const [rx, ry] = name === 'circle' ? [number('r'), number('r')] : [number('rx'), number('ry')]
    const [x, y] = [number('cx'), number('cy')]
    return {
      ...looks,
      x,
      y,
      paths: [{ points: roundedBox(-rx, -ry, rx, ry, rx, ry), closed: true }],
    }
  }
  if (name === 'rect') {
    // `rx` serves both directions and isn't trimmed, so it may be at most half the shorter side,
    // as 22 is for a height of 44.
    const [x, y, radius] = [number('x'), number('y'), number('rx')]
    const box = roundedBox(x, y, x + number('width'), y + number('height'), radius, radius)
    return { ...looks, paths: [{ points: box, closed: true }] }
  }
  throw new Error(`Can't animate <${name}>`)
}

/** How far the handles of a quarter circle reach. */
const ROUND = 0.5523

function roundedBox(
  left: number,
  top: number,
  right: number,
  bottom: number,
  rx: number,
  ry: number,
): PathPoint[] {
  // `dx` and `dy` point from the corner into the box. Gives the two ends of the rounding, in
  // clockwise order.
  const corner = (x: number, y: number, dx: number, dy: number): PathPoint[] => {
    // The handle's distance from the corner, as a share of the radius: for 22 it lies 9.85 from
    // the corner and 12.15 from the end of the curve.
    const [h, v] = [dx * (1 - ROUND), dy * (1 - ROUND)]
    const across: PathPoint = { x: x + dx * rx, y }
    const down: PathPoint = { x, y: y + dy * ry }
    const nearAcross = [x + h * rx, y] as const
    const nearDown = [x, y + v * ry] as const
    // Clockwise: corners at the left top and the right bottom are entered from below and above.
    return dx === dy
      ? [
          { ...down, after: nearDown },
          { ...across, before: nearAcross },
        ]
      : [
          { ...across, after: nearAcross },
          { ...down, before: nearDown },
        ]
  }
  return [
    ...corner(left, top, 1, 1),
    ...corner(right, top, -1, 1),
    ...corner(right, bottom, -1, -1),
    ...corner(left, bottom, 1, -1),
  ]
}

function pathPoints(d: string): Shape['paths'] {
  const paths: { points: PathPoint[]; closed: boolean }[] = []
  for (const [, command = '', list = ''] of d.matchAll(/([A-Za-z])([^A-Za-z]*)/g)) {
    // A minus sign also starts a new number: 10-5 is read as 10 and -5.
    const values = (list.match(/-?\d*\.?\d+/g) ?? []).map(Number)
    const path = paths.at(-1)
    const take = (at: number) => [values[at] ?? 0, values[at + 1] ?? 0] as const
    if (command === 'M') {
      const [x, y] = take(0)
      paths.push({ points: [{ x, y }], closed: false })
    } else if (command === 'Z' && path) {
      path.closed = true
      const [first, last] = [path.points[0], path.points.at(-1)]
      // A path that returns to its start would hold that point twice. The last one goes, and its
      // incoming handle moves to the first.
      if (path.points.length > 1 && first && last && first.x === last.x && first.y === last.y) {
        first.before = last.before
        path.points.pop()
      }
    } else if (command === 'L' && path) {
      for (let at = 0; at < values.length; at += 2) {
        const [x, y] = take(at)
        path.points.push({ x, y })
      }
    } else if ((command === 'C' || command === 'Q') && path) {
      // One command may carry several curves in a row, each starting where the one before ended.
      const size = command === 'C' ? 6 : 4
      for (let at = 0; at < values.length; at += size) {
        const from = path.points.at(-1)
        if (!from) break
        const [x, y] = take(at + size - 2)
        // A quadratic curve has one control point. Handles two thirds of the way to it from either
        // end give the same curve: 0 0 to 6 6 by way of 6 0 gets 4 0 and 6 2.
        const towards = ([toX, toY]: readonly [number, number], nearX: number, nearY: number) =>
          [nearX + ((toX - nearX) * 2) / 3, nearY + ((toY - nearY) * 2) / 3] as const
        from.after = command === 'C' ? take(at) : towards(take(at), from.x, from.y)
        path.points.push({ x, y, before: command === 'C' ? take(at + 2) : towards(take(at), x, y) })
      }
    } else {
      // Relative commands in small letters end here, and so does anything drawn before the first
      // M.
      throw new Error(`Can't animate a path with ${command}`)
    }
  }
  return paths
}
