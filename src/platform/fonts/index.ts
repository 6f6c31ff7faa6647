import { loadAsync } from 'expo-font'
import type { Fonts } from './contract'

export const fonts: Fonts = {
  japanese: 'Noto Sans JP', // a part of the native build: see app.json
  load: (faces) => loadAsync(Object.fromEntries(faces.map(({ family, file }) => [family, file]))),
  whenDrawn: async () => {}, // nothing is drawn before
}
