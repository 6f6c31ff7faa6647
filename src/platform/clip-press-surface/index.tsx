import { requireNativeView } from 'expo'
import type { ClipPressSurface, ClipPressSurfaceProps } from './contract'

export const NativeClipPressSurface: ClipPressSurface = requireNativeView<ClipPressSurfaceProps>(
  'PeltoPlayback',
  'ClipPressSurface',
)
