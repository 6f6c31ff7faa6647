import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { StyleProp, ViewStyle } from 'react-native'
import { animatedArtwork } from '@/platform/animated-artwork'
import type { AnimationFile } from '@/platform/animated-artwork/contract'
import { Image } from '@/platform/image'

export type RiveArtworkProps = {
  source: number
  /** Seen whenever the animation isn't. */
  poster?: number
  playing: boolean
  /** After this long, a run counts as finished. */
  durationMs?: number
  onPlay?: () => void
  /** The run is over; at once when it couldn't begin. */
  onFinish?: () => void
  style?: StyleProp<ViewStyle>
  testID?: string
}

const { AnimationView } = animatedArtwork

/** A vector animation over a still picture of it. */
export function RiveArtwork({ source, poster, playing, style, testID, ...run }: RiveArtworkProps) {
  const [ready, setReady] = useState(false)
  if (ready && !playing) setReady(false)
  return (
    <View accessible={false} style={[style, { pointerEvents: 'none' }]} testID={testID}>
      {poster !== undefined && !(playing && ready) && (
        <Image source={poster} fit="contain" style={StyleSheet.absoluteFill} />
      )}
      {playing && <Run key={source} source={source} {...run} onReady={() => setReady(true)} />}
    </View>
  )
}

type RunProps = Pick<RiveArtworkProps, 'source' | 'durationMs' | 'onPlay' | 'onFinish'> & {
  onReady: () => void
}

/** One run from loading to its end. Taking it away ends everything that is still under way. */
function Run({ source, durationMs, onPlay, onFinish, onReady }: RunProps) {
  const [file, setFile] = useState<AnimationFile | null>(null)
  const [start, setStart] = useState<{ play: () => Promise<void> } | null>(null)
  const [failed, setFailed] = useState(false)
  const giveUp = () => {
    if (failed) return
    setFailed(true)
    onFinish?.()
  }
  const fail = useEffectEvent(giveUp)
  const began = useEffectEvent(() => {
    onReady()
    onPlay?.()
  })
  const finish = useEffectEvent(() => onFinish?.())

  useEffect(() => {
    let current = true
    animatedArtwork.load(source).then(
      (loaded) => current && setFile(loaded),
      () => current && fail(),
    )
    return () => {
      current = false
    }
  }, [source])

  useEffect(() => {
    if (!start) return
    let current = true
    let timer: ReturnType<typeof setTimeout> | undefined
    start.play().then(
      () => {
        if (!current) return
        began()
        if (durationMs !== undefined) timer = setTimeout(finish, durationMs)
      },
      () => current && fail(),
    )
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [start, durationMs])

  if (!file || failed) return null
  return (
    <AnimationView
      file={file}
      stateMachine="Preview"
      frameRate={30}
      onReady={(play) => setStart({ play })}
      onError={giveUp}
    />
  )
}
