import { Asset } from 'expo-asset'
import type { Fonts } from './contract'

export const fonts: Fonts = {
  async load(faces) {
    for (const { family, file } of faces) {
      const source = `url(${JSON.stringify(Asset.fromModule(file).uri)})`
      // The browser fetches a registered face by itself when the first text needs it, and shows that
      // text in another face for as long.
      document.fonts.add(new FontFace(family, source, { display: 'swap' }))
    }
  },
  async whenDrawn(family) {
    await document.fonts.load(`1em ${family}`).catch(() => {}) // without it, the stand-in stays
  },
}
