import { useVideoPlayer, VideoView } from 'expo-video'
import type { VideoPlayer } from 'expo-video'
import { useEffect, useRef } from 'react'
import { StyleSheet } from 'react-native'
import { appState } from '../app-state'
import type { LoopingVideoProps, PlatformLoopingVideo } from './contract'

export const LoopingVideo: PlatformLoopingVideo = ({ source, muted, volume, replayNonce }) => {
  const player = useVideoPlayer(source, (created) => {
    setSound(created, { muted, volume })
    created.loop = true
    created.play()
  })
  useEffect(() => setSound(player, { muted, volume }), [player, muted, volume])

  // expo-video 58 pauses its players when the application is left, and doesn't start them again. Once it
  // does, this can go.
  useEffect(() => appState.subscribe((state) => state === 'active' && player.play()), [player])

  const replayed = useRef(replayNonce)
  useEffect(() => {
    if (replayed.current === replayNonce) return
    replayed.current = replayNonce
    player.replay()
    player.play()
  }, [player, replayNonce])

  return (
    <VideoView
      player={player}
      contentFit="cover"
      nativeControls={false}
      allowsPictureInPicture={false}
      // Or an iPhone offers to select the text in a paused picture.
      allowsVideoFrameAnalysis={false}
      // Android's other surface can't be turned, faded or given round corners.
      surfaceType="textureView"
      accessibilityIgnoresInvertColors // or Smart Invert shows a negative
      style={StyleSheet.absoluteFill}
    />
  )
}

function setSound(player: VideoPlayer, sound: Pick<LoopingVideoProps, 'muted' | 'volume'>): void {
  player.muted = sound.muted
  player.volume = sound.volume
}
