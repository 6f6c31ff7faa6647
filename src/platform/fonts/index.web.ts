import { Asset } from 'expo-asset'
import type { Fonts } from './contract'

export const fonts: Fonts = {
  async load(faces) {
    await Promise.all(
      faces.map(async ({ family, file, large = false }) => {
        const face = new FontFace(family, `url(${JSON.stringify(Asset.fromModule(file).uri)})`)
        document.fonts.add(face)
        // The browser fetches a registered face by itself when the first text needs it.
        if (!large) await face.load()
      }),
    )
  },
}
