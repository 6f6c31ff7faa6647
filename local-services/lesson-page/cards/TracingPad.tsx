import { useRef, useState, type PointerEvent } from 'react'
import type { WriteActivity } from '@/course/model/CourseCard'
import { courseTracingImages } from '@/course/model/courseTracingImages'
import { useHost } from '../host'
import { say } from '../texts'
import type { AnswerProps } from './Card'
import { followStroke, isNearEnd, takesUp, type Point } from './followStroke'

/** The arrow looks past the little hook that many strokes begin with. */
const ARROW_AHEAD = 4

/** The kana in grey. Ink follows the finger along one stroke after the other, and only along it. */
export function TracingPad({ activity, answer, act }: AnswerProps<WriteActivity>) {
  const host = useHost()
  const { viewBox, paths, metrics } = courseTracingImages.get(activity.tracingId)!.read()
  const [ink, setInk] = useState({ stroke: answer?.traced ? paths.length : 0, reached: 0 })
  const finger = useRef<Point>(undefined)
  const points = metrics[ink.stroke]?.points

  function finishStroke(): void {
    finger.current = undefined
    setInk({ stroke: ink.stroke + 1, reached: 0 })
    if (ink.stroke === paths.length - 1) act({ type: 'trace-complete' })
    else host.haptic('selection')
  }
  function land(event: PointerEvent<SVGSVGElement>): void {
    if (!points || !takesUp(points[ink.reached]!, pointOf(event))) return
    event.currentTarget.setPointerCapture(event.pointerId)
    finger.current = pointOf(event)
  }
  function move(event: PointerEvent<SVGSVGElement>): void {
    if (!points || !finger.current) return
    const reached = followStroke(points, ink.reached, [finger.current, pointOf(event)])
    finger.current = pointOf(event)
    if (reached === points.length - 1) finishStroke()
    else setInk({ ...ink, reached })
  }
  function lift(): void {
    if (points && finger.current && isNearEnd(points, ink.reached)) finishStroke()
    finger.current = undefined
  }

  const inkedShare = (stroke: number) =>
    stroke === ink.stroke ? ink.reached / (points!.length - 1) : Number(stroke < ink.stroke)
  return (
    <div className="tracing" data-done={!points}>
      <svg
        viewBox={viewBox}
        role="img"
        aria-label={points ? say('stroke', ink.stroke + 1) : activity.target}
        onPointerDown={land}
        onPointerMove={move}
        onPointerUp={lift}
        onPointerCancel={lift}
      >
        <path className="grid" d="M54.5 0v109M0 54.5h109" />
        {paths.map((path) => (
          <path key={path} className="model" d={path} />
        ))}
        {points && <path key={ink.stroke} className="guide" d={paths[ink.stroke]} />}
        {paths.map((path, stroke) => (
          <path
            key={path}
            className="ink"
            d={path}
            pathLength={1}
            style={{
              strokeDashoffset: `${1 - inkedShare(stroke)}px`,
              opacity: inkedShare(stroke) > 0 ? 1 : 0,
            }}
          />
        ))}
        {points && (
          <Pen
            from={points[ink.reached]!}
            to={points[ink.reached + ARROW_AHEAD] ?? points.at(-1)!}
          />
        )}
      </svg>
      <button className="link" aria-keyshortcuts="Space" disabled={!points} onClick={finishStroke}>
        {say('showStroke')}
      </button>
    </div>
  )
}

/** Where the finger belongs, and which way it goes from there. */
function Pen({ from: [x, y], to }: { from: Point; to: Point }) {
  const degrees = (Math.atan2(to[1] - y, to[0] - x) * 180) / Math.PI
  return (
    <g className="pen" transform={`translate(${x} ${y}) rotate(${degrees})`}>
      <circle className="halo" r={5.5} />
      <circle r={5.5} />
      <path d="M-2.4 0h4.6M0.2 -2.1L2.4 0 0.2 2.1" />
    </g>
  )
}

function pointOf({ currentTarget, clientX, clientY }: PointerEvent<SVGSVGElement>): Point {
  const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(
    currentTarget.getScreenCTM()!.inverse(),
  )
  return [x, y]
}
