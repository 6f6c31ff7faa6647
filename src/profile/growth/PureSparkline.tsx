/*
 * Draws the growth of the total word count as a smooth line over a fading area, with a dot at its
 * end. The paths depend on the width, so the first render is an empty box of fixed height. Its
 * layout event stores the width, and the render that follows computes the paths and draws them.
 */
import { useMemo, useState } from 'react'
import { View, type LayoutChangeEvent } from 'react-native'
import Svg, { Circle, Defs, LinearGradient, Path, Stop } from 'react-native-svg'
import type { TrendPoint } from '@/learning/growth/LearningGrowthSnapshot'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useDrawingId } from '@/ui/useDrawingId'
import { sparklinePaths } from './sparklinePaths'

const { trendChartHeight, areaTopOpacity, areaBottomOpacity, strokeWidth, dotRadius } =
  nativeVisualTokens.growthDashboard

export function PureSparkline({ points }: { points: readonly TrendPoint[] }) {
  // The area finds its gradient by this id, so the definition and the url(#…) must use the same
  // one.
  const fill = useDrawingId()
  const [action, canvas] = [useThemeColor('action'), useThemeColor('canvas')]
  // 0 stands for not measured yet.
  const [width, setWidth] = useState(0)
  // Null while there is no width, and also when there are no points, so that the box then stays
  // empty but keeps its height.
  const paths = useMemo(() => {
    const values = points.map(({ totalWords }) => totalWords)
    return width > 0 ? sparklinePaths(values, width, trendChartHeight) : null
  }, [points, width])

  // A hidden page measures 0, and rounding makes a steady one differ by a point.
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    // From 320, a layout of 320.5 is ignored and one of 390 is taken. Ignoring 0 keeps the last
    // drawing.
    if (layout.width > 0 && Math.abs(layout.width - width) > 1) setWidth(layout.width)
  }
  return (
    <View
      aria-hidden
      testID="vocabulary-trend"
      style={{ height: trendChartHeight }}
      onLayout={measure}
    >
      {paths && (
        <Svg width={width} height={trendChartHeight}>
          <Defs>
            <LinearGradient id={fill} x1="0" y1="0" x2="0" y2="1">
              <Stop offset={0} stopColor={action} stopOpacity={areaTopOpacity} />
              <Stop offset={1} stopColor={action} stopOpacity={areaBottomOpacity} />
            </LinearGradient>
          </Defs>
          <Path d={paths.area} fill={`url(#${fill})`} />
          <Path
            d={paths.line}
            fill="none"
            stroke={action}
            strokeWidth={strokeWidth}
            strokeLinecap="round"
          />
          <Circle
            cx={paths.end.x}
            cy={paths.end.y}
            r={dotRadius}
            fill={action}
            stroke={canvas}
            strokeWidth={strokeWidth}
          />
        </Svg>
      )}
    </View>
  )
}
