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
        const { y, width, height } = event.nativeEvent.layout
        // A browser reports that the cells of a hidden page have no size. The list would forget where
        // they lie, and go to its top when the page comes back.
        if (width === 0) return
        onLayout?.(event)
        report(index, y, height)
      }}
    >
      {children}
    </View>
  )
}
