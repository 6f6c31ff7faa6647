import { loadAsync } from 'expo-font'
import type { Fonts } from './contract'

export const fonts: Fonts = {
  load: (faces) => loadAsync(Object.fromEntries(faces.map(({ family, file }) => [family, file]))),
}
