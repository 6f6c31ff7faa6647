import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { line, usePalette } from '@/onboarding/shared/drawing'
import type { Drawings } from '@/onboarding/shared/drawing'

const outlined = (fill: string, stroke: string) => ({ ...line(stroke, 2.2), fill })

const MOTIVATIONS: Drawings = {
  anime: (color) => (
    <>
      <Rect
        x={4}
        y={6}
        width={28}
        height={24}
        rx={5}
        {...outlined(color('action-soft'), color('action'))}
      />
      <Path
        d="M12 8.5 L10 11.5 M19 8.5 L17 11.5 M26 8.5 L24 11.5"
        {...line(color('launch-surface'), 2)}
      />
      <Path d="M4 14 H32" {...line(color('action'), 2.2)} />
      <Path d="M15 17.5 L23 22 L15 26.5 Z" fill={color('action')} />
    </>
  ),
  travel: (color) => (
    <>
      <Circle cx={30} cy={26} r={4} fill={color('onboarding-gold')} />
      <Path d="M18 10 V15" {...line(color('learning'), 2.4)} />
      <Path d="M7.5 15.5 H28.5" {...line(color('action'), 2.6)} />
      <Path
        d="M4 7 Q18 11 32 7 M11.5 9 L10 31 M24.5 9 L26 31"
        {...line(color('onboarding-flag-red'), 3.4)}
      />
    </>
  ),
  career: (color) => (
    <>
      <Path d="M13 11 V8.5 Q13 6 15.5 6 H20.5 Q23 6 23 8.5 V11" {...line(color('learning'), 2.2)} />
      <Rect
        x={4}
        y={11}
        width={28}
        height={19}
        rx={5}
        {...outlined(color('onboarding-peach-soft'), color('learning'))}
      />
      <Path d="M5.5 20 H30.5" {...line(color('action'), 2)} />
      <Rect x={15.5} y={17.5} width={5} height={5.5} rx={1.5} fill={color('action')} />
    </>
  ),
  connect: (color) => (
    <>
      <Path
        d="M8 5 H18 Q23 5 23 10 V14 Q23 19 18 19 H9 L3 23 V10 Q3 5 8 5 Z"
        {...outlined(color('action-soft'), color('action'))}
      />
      <Path
        d="M18 14 H28 Q33 14 33 19 V32 L27 28 H18 Q13 28 13 23 V19 Q13 14 18 14 Z"
        {...outlined(color('known-soft'), color('known'))}
      />
      {[18.5, 23, 27.5].map((x) => (
        <Circle key={x} cx={x} cy={21} r={1.4} fill={color('known')} />
      ))}
    </>
  ),
  education: (color) => (
    <>
      <Path d="M10 17 V25 Q18 31 26 25 V17" {...outlined(color('action-soft'), color('action'))} />
      <Path
        d="M18 7 L33 14 L18 21 L3 14 Z"
        {...outlined(color('onboarding-gold-soft'), color('onboarding-gold-deep'))}
      />
      <Path d="M31 15 V24" {...line(color('onboarding-gold-deep'), 1.8)} />
      <Circle cx={31} cy={25.5} r={2.2} fill={color('action')} />
    </>
  ),
  growth: (color) => (
    <>
      <Circle cx={18} cy={18} r={13} fill={color('action-soft')} />
      <Path
        d="M18 9 L20.8 14.7 L27 15.6 L22.5 20 L23.6 26.2 L18 23.2 L12.4 26.2 L13.5 20 L9 15.6 L15.2 14.7 Z"
        {...outlined(color('launch-surface'), color('action'))}
      />
    </>
  ),
}

export function MotivationIcon({ id }: { id: string }) {
  const color = usePalette()
  return (
    <Svg aria-hidden viewBox="0 0 36 36" width={36} height={36}>
      {MOTIVATIONS[id]?.(color)}
    </Svg>
  )
}
