import { createContext, use } from 'react'
import { View, type ViewProps } from 'react-native'

/** Hears where each cell of the list has come to lie. */
export const PathMarkerLayoutContext = createContext<
  (cell: number, top: number, height: number) => void
>(() => {})

type PathMeasuredCellProps = Pick<
  ViewProps,
  'style' | 'onLayout' | 'onFocusCapture' | 'children'
> & { index: number }

export function PathMeasuredCell(props: PathMeasuredCellProps) {
  const { index, style, onLayout, onFocusCapture, children } = props
  const report = use(PathMarkerLayoutContext)
  return (
    <View
      style={style}
      onFocusCapture={onFocusCapture}
      onLayout={(event) => {
        onLayout?.(event)
        report(index, event.nativeEvent.layout.y, event.nativeEvent.layout.height)
      }}
    >
      {children}
    </View>
  )
}
