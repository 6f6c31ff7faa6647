import Svg, { Circle, Rect } from 'react-native-svg'
import { useThemeColor } from '@/ui/theme/activeTheme'

const HEIGHTS = [10, 16, 22, 28]
const BASELINE = 32

/** Four rising bars, `level` of them filled. Who starts from nothing gets a seed in the first. */
export function ProficiencyBars({ level }: { level: number }) {
  const filled = useThemeColor('action')
  const empty = useThemeColor('rule')
  const seed = useThemeColor('launch-surface')
  return (
    <Svg aria-hidden viewBox="0 0 36 36" width={34} height={34}>
      {HEIGHTS.map((height, index) => (
        <Rect
          key={height}
          x={4 + 7.5 * index}
          y={BASELINE - height}
          width={5.6}
          height={height}
          rx={2.8}
          fill={index < level ? filled : empty}
        />
      ))}
      {level === 0 && <Circle cx={6.8} cy={29} r={2.6} fill={seed} fillOpacity={0.75} />}
    </Svg>
  )
}
