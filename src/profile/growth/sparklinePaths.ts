type Point = { x: number; y: number }

/** Room for the line's width and for the dot at its end. */
const INSET = { side: 5, top: 8, bottom: 6 }

/** A smooth line through the values, the area below it, and where it ends. Null without values. */
export function sparklinePaths(values: readonly number[], width: number, height: number) {
  const points = plot(values, width, height)
  const [first, end] = [points[0], points.at(-1)]
  if (!first || !end) return null
  const curves = points.slice(1).map((to, index) => {
    const from = points[index]!
    const [before, after] = [points[index - 1] ?? from, points[index + 2] ?? to]
    // Catmull-Rom: at each point the line runs parallel to the one between its neighbours.
    const leaving = { x: from.x + (to.x - before.x) / 6, y: from.y + (to.y - before.y) / 6 }
    const arriving = { x: to.x - (after.x - from.x) / 6, y: to.y - (after.y - from.y) / 6 }
    return `C ${[leaving, arriving, to].map(written).join(' ')}`
  })
  const line = [`M ${written(first)}`, ...curves].join(' ')
  const below = ({ x }: Point) => written({ x, y: height - INSET.bottom })
  return { line, area: `${line} L ${below(end)} L ${below(first)} Z`, end }
}

function plot(values: readonly number[], width: number, height: number): Point[] {
  const innerWidth = Math.max(1, width - 2 * INSET.side)
  const innerHeight = Math.max(1, height - INSET.top - INSET.bottom)
  const [lowest, highest] = [Math.min(...values), Math.max(...values)]
  const flatLevel = highest > 0 ? 0.5 : 0
  return values.map((value, index) => {
    const along = values.length === 1 ? 1 : index / (values.length - 1)
    const level = highest === lowest ? flatLevel : (value - lowest) / Math.max(1, highest - lowest)
    return { x: INSET.side + along * innerWidth, y: INSET.top + innerHeight * (1 - level) }
  })
}

const written = ({ x, y }: Point) => `${x.toFixed(1)} ${y.toFixed(1)}`
