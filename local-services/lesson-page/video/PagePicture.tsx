import { useEffect, useRef } from 'react'
import type { CourseMedia } from '@/course/player/host/protocol'
import { useLatest } from '../useLatest'
import type { PictureProps } from './Video'

/** The page plays the video itself. */
export function PagePicture({ source, ...props }: PictureProps & { source: CourseMedia }) {
  const { material, paused, rate, onSize, onError } = props
  // An excerpt that is stored on its own has times of its own.
  const { uri, startMs = material.startMs, endMs = material.endMs } = source
  const offsetMs = material.startMs - startMs
  const element = useRef<HTMLVideoElement>(null)
  const latest = useLatest(props)

  useEffect(() => {
    element.current!.playbackRate = rate
  }, [rate])

  useEffect(() => {
    const video = element.current!
    if (paused) return
    // "timeupdate" comes too seldom to light single words.
    let frame = requestAnimationFrame(function follow() {
      const positionMs = video.currentTime * 1000
      if (video.ended || positionMs >= endMs) {
        video.pause()
        video.currentTime = startMs / 1000
        return latest.current.onEnd()
      }
      latest.current.onPosition(positionMs + offsetMs)
      frame = requestAnimationFrame(follow)
    })
    // Where the browser waits for a tap, the play button asks for it.
    video.play().catch(({ name }: Error) => name === 'NotAllowedError' && latest.current.onEnd())
    return () => {
      cancelAnimationFrame(frame)
      video.pause()
    }
  }, [paused, startMs, endMs, offsetMs, latest])

  return (
    <video
      ref={element}
      src={`${uri}#t=${startMs / 1000}`}
      playsInline
      onLoadedMetadata={({ currentTarget }) =>
        onSize({ width: currentTarget.videoWidth, height: currentTarget.videoHeight })
      }
      onError={onError}
    />
  )
}
