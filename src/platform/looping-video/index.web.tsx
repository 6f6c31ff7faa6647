import { useEffect, useRef } from 'react'
import type { CSSProperties } from 'react'
import { appState } from '../app-state'
import { audio } from '../audio'
import { playWithSound } from '../clip-surface/browser/playWithSound'
import type { PlatformLoopingVideo } from './contract'

const COVER: CSSProperties = {
  position: 'absolute',
  width: '100%',
  height: '100%',
  objectFit: 'cover',
  pointerEvents: 'none',
}

export const LoopingVideo: PlatformLoopingVideo = ({ source, muted, volume, replayNonce }) => {
  const element = useRef<HTMLVideoElement>(null)

  useEffect(() => {
    const video = element.current!
    video.src = audio.packagedUri(source)
    return () => {
      // Only this frees the decoder at once.
      video.removeAttribute('src')
      video.load()
    }
  }, [source])

  useEffect(() => {
    element.current!.currentTime = 0
  }, [replayNonce])

  useEffect(() => {
    const video = element.current!
    const superseded = new AbortController()
    video.volume = volume
    video.muted = muted
    if (muted) video.play().catch(() => {})
    else playWithSound(video, superseded.signal)
    return () => superseded.abort()
  }, [muted, volume])

  // A phone does this by itself. Here the voice would go on from behind another tab.
  useEffect(
    () =>
      appState.subscribe((state) => {
        const video = element.current!
        if (state === 'active') video.play().catch(() => {})
        else video.pause()
      }),
    [],
  )

  return <video ref={element} loop playsInline disablePictureInPicture aria-hidden style={COVER} />
}
