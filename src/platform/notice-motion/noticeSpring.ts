type SpringShape = { springStiffness: number; springDampingRatio: number }

export function noticeSpring({ springStiffness, springDampingRatio }: SpringShape) {
  return {
    stiffness: springStiffness,
    damping: 2 * springDampingRatio * Math.sqrt(springStiffness),
    mass: 1,
    velocity: 0,
  }
}

/** How far an underdamped spring has come after some seconds: from 0 to 1, and a little over. */
export function springProgress(shape: SpringShape, seconds: number): number {
  const frequency = Math.sqrt(shape.springStiffness)
  const decay = shape.springDampingRatio * frequency
  const swing = frequency * Math.sqrt(1 - shape.springDampingRatio ** 2)
  const phase = swing * seconds
  return 1 - Math.exp(-decay * seconds) * (Math.cos(phase) + (decay / swing) * Math.sin(phase))
}
