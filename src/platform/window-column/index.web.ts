import { Dimensions } from 'react-native'
import type { KeepToColumn } from './contract'

// The page's body is the column: see public/index.html.
export const keepToColumn: KeepToColumn = () => {
  narrowWindow()
  Dimensions.addEventListener('change', narrowWindow)
}

// react-native-web 0.21 lets nobody set the size, but hands the same record to all who ask, and to its
// listeners in their order. So the first listener can correct it, also for the libraries. Once
// `Dimensions.set` works in a browser, that is the way.
function narrowWindow(): void {
  const size = Dimensions.get('window')
  Object.assign(size, { width: Math.min(size.width, document.body.clientWidth || Infinity) })
}
