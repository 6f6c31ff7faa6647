import { Linking } from 'react-native'
import type { Links } from './contract'

export const links: Links = {
  open: async (url) => void (await Linking.openURL(url)),
}
