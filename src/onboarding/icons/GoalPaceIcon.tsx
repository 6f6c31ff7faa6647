/*
 * Draws the icon for a goal pace in a 32-unit square. The id picks a drawing function from a
 * table, and that function gets the palette's lookup and returns the shapes. An id with no drawing
 * leaves the square empty but keeps its size.
 */
import Svg, { Circle, Path } from 'react-native-svg'
import { line, usePalette } from '@/onboarding/shared/drawing'
import type { Drawings } from '@/onboarding/shared/drawing'

const DISC = { cx: 16, cy: 16, r: 13 }

const PACES: Drawings = {
  casual: (color) => (
    <>
      <Circle {...DISC} fill={color('known-soft')} />
      <Path d="M10 22 C8.5 14 13 9.5 22.5 9.5 C22.5 19 18 23.5 10 22 Z" fill={color('known')} />
    </>
  ),
  // The `r` after the spread shrinks the disc from 13 to 6. One short stroke is turned about the
  // center in steps of 45 degrees: at 90 it lies on the right, from x 26.5 to 24.7.
  regular: (color) => (
    <>
      <Circle {...DISC} fill={color('action-soft')} />
      <Circle {...DISC} r={6} fill={color('launch-surface')} />
      {[0, 45, 90, 135, 180, 225, 270, 315].map((angle) => (
        <Path
          key={angle}
          d="M16 5.5 V7.3"
          transform={`rotate(${angle} 16 16)`}
          {...line(color('action'), 2.2)}
        />
      ))}
    </>
  ),
  serious: (color) => (
    <>
      <Circle {...DISC} fill={color('action-soft')} />
      <Path
        d="M16 6.5 C17.5 11 22.5 13 22.5 18.5 A6.5 6.5 0 0 1 9.5 18.5 C9.5 14 15 12 16 6.5 Z"
        fill={color('action')}
      />
      <Path
        d="M16 15 C17 17.5 19 18.3 19 20.5 A3 3 0 0 1 13 20.5 C13 18.3 15 17.5 16 15 Z"
        fill={color('onboarding-gold')}
      />
    </>
  ),
  // The fill follows the spread, so it wins over any fill the line style carries.
  intense: (color) => (
    <>
      <Circle {...DISC} fill={color('danger-soft')} />
      <Path
        d="M17.5 7 L10 17.5 H15.3 L14.5 25 L22 14.5 H16.7 Z"
        {...line(color('learning'), 1.5)}
        fill={color('action')}
      />
    </>
  ),
}

export function GoalPaceIcon({ id }: { id: string }) {
  const color = usePalette()
  return (
    <Svg aria-hidden viewBox="0 0 32 32" width={32} height={32}>
      {PACES[id]?.(color)}
    </Svg>
  )
}
