import { createMountedViews } from '../mountedViews'
import type { LoopingVideoProps, PlatformLoopingVideo } from './contract'

const { useMountedView, list } = createMountedViews<LoopingVideoProps>()

/** Nothing plays in Node.js: a test sees here what would. */
export const loopingVideos = list

export const LoopingVideo: PlatformLoopingVideo = (props) => {
  useMountedView(props)
  return null
}
