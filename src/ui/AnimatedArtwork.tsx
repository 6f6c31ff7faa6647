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
  /** The file whose animation is on the screen. */
  const [running, setRunning] = useState<number | null>(null)
  if (running !== null && !playing) setRunning(null)
  return (
    <View
      accessible={false}
      accessibilityIgnoresInvertColors // as the still picture does by itself
      style={[style, { pointerEvents: 'none' }]}
      testID={testID}
    >
      {poster !== undefined && !(playing && running === source) && (
        <Image source={poster} fit="contain" style={StyleSheet.absoluteFill} />
      )}
      {playing && (
        <Run
          key={source}
          source={source}
          {...run}
          onRunning={(isRunning) => setRunning(isRunning ? source : null)}
        />
      )}
    </View>
  )
}

const loadedAhead = new Set<number>()

/** For an animation that is over in a second: a browser needs longer than that for its first one. */
export function useArtworkAhead(source: number, { afterMs }: { afterMs: number | null }): void {
  useEffect(() => {
    if (afterMs === null || loadedAhead.has(source)) return
    const timer = setTimeout(() => {
      loadedAhead.add(source)
      animatedArtwork.load(source).catch(() => loadedAhead.delete(source))
    }, afterMs)
    return () => clearTimeout(timer)
  }, [source, afterMs])
}

type RunProps = Pick<RiveArtworkProps, 'source' | 'durationMs' | 'onPlay' | 'onFinish'> & {
  onRunning: (isRunning: boolean) => void
}

/** "broken" is a failure after the end, which nobody has to hear of. */
type RunStatus = 'waiting' | 'running' | 'finished' | 'failed' | 'broken'

/** One run from loading to its end. Taking it away ends everything that is still under way. */
function Run({ source, durationMs, onPlay, onFinish, onRunning }: RunProps) {
  const [file, setFile] = useState<AnimationFile | null>(null)
  const [start, setStart] = useState<{ play: () => Promise<void> } | null>(null)
  const [status, setStatus] = useState<RunStatus>('waiting')
  const fail = () => setStatus((now) => (now === 'finished' ? 'broken' : 'failed'))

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
    let current = true
    start?.play().then(
      () => current && setStatus('running'),
      () => current && fail(),
    )
    return () => {
      current = false
    }
  }, [start])

  useEffect(() => {
    if (status !== 'running' || durationMs === undefined) return
    const timer = setTimeout(() => setStatus('finished'), durationMs)
    return () => clearTimeout(timer)
  }, [status, durationMs])

  const tell = useEffectEvent(() => {
    onRunning(status === 'running' || status === 'finished')
    if (status === 'running') onPlay?.()
    if (status === 'finished' || status === 'failed') onFinish?.()
  })
  useEffect(() => {
    if (status !== 'waiting') tell()
  }, [status])

  if (!file || status === 'failed' || status === 'broken') return null
  return (
    <AnimationView
      file={file}
      stateMachine="Preview"
      frameRate={30}
      onReady={(play) => setStart({ play })}
      onError={fail}
    />
  )
}
