import { StyleSheet, View } from 'react-native'
import { Image } from '@/platform/image'
import { LoopingVideo } from '@/platform/looping-video'
import { useReducedMotion } from '@/ui/useReducedMotion'

export type FilmCardVideoWindowProps = {
  /** A packaged picture, or the address of one. */
  posterSrc: number | string
  videoSrc?: number
  muted?: boolean
  /** Each new value starts the clip again. */
  replayNonce?: number
  /** There is no pause: a window that becomes active again starts from the beginning. */
  active: boolean
}

const VOLUME = 0.88

/** Fills its parent with a clip's poster, and loops the clip over it while it is active. */
export function FilmCardVideoWindow({
  posterSrc,
  videoSrc,
  muted = true,
  replayNonce = 0,
  active,
}: FilmCardVideoWindowProps) {
  const reduced = useReducedMotion({ assumed: true })
  return (
    <View aria-hidden className="pointer-events-none absolute inset-0 overflow-hidden">
      <Image
        source={typeof posterSrc === 'string' ? { uri: posterSrc } : posterSrc}
        fit="cover"
        style={StyleSheet.absoluteFill}
      />
      {active && !reduced && videoSrc !== undefined && (
        <LoopingVideo
          key={videoSrc}
          source={videoSrc}
          muted={muted}
          volume={muted ? 0 : VOLUME}
          replayNonce={replayNonce}
        />
      )}
    </View>
  )
}
