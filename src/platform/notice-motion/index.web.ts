import { Keyframe } from 'react-native-reanimated'
import type { NoticeMotion, NoticeMotionShape } from './contract'
import { springProgress } from './noticeSpring'

// By then the spring stands still to the eye.
const DURATION_MS = 300
const STEPS = 20

// In a browser the animation kit plays keyframes only: the spring is drawn into them.
export const noticeMotion: NoticeMotion = {
  createNoticeMotion(shape) {
    const { hiddenOpacity, visibleOpacity, compactScale, visibleScale } = shape
    const shown = { opacity: visibleOpacity, scale: visibleScale }
    const compact = { opacity: hiddenOpacity, scale: compactScale }
    const gone = { opacity: hiddenOpacity, scale: visibleScale }
    return {
      noticeEnter: transition(shape, compact, shown),
      noticeRestore: still(shown),
      createNoticeExit(immediate) {
        const animation = immediate ? still(gone) : transition(shape, shown, compact)
        return { animation, hideImmediately: () => void Object.assign(animation, still(gone)) }
      },
    }
  },
}

type Look = { opacity: number; scale: number }

const frame = ({ opacity, scale }: Look) => ({ opacity, transform: [{ scale }] })
const mix = (from: number, to: number, progress: number) => from + (to - from) * progress

function transition(shape: NoticeMotionShape, from: Look, to: Look) {
  const frames: Record<number, ReturnType<typeof frame>> = {}
  for (let step = 0; step <= STEPS; step += 1) {
    const elapsedMs = (step / STEPS) * DURATION_MS
    const faded = (1 - Math.cos(Math.PI * Math.min(1, elapsedMs / shape.opacityMs))) / 2
    frames[(step / STEPS) * 100] = frame({
      opacity: mix(from.opacity, to.opacity, faded),
      scale:
        step === STEPS
          ? to.scale
          : mix(from.scale, to.scale, springProgress(shape, elapsedMs / 1000)),
    })
  }
  return new Keyframe(frames as never).duration(DURATION_MS)
}

const still = (look: Look) => new Keyframe({ 0: frame(look), 100: frame(look) }).duration(1)
