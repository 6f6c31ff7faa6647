import { useEffect, useRef } from 'react'
import { useHost } from '../host'
import { useLatest } from '../useLatest'
import type { PictureProps } from './Video'

/** A hole in the page, beneath which the application plays the video. */
export function NativePicture({ cardId, ...props }: PictureProps & { cardId: string }) {
  const host = useHost()
  const hole = useRef<HTMLDivElement>(null)
  const latest = useLatest(props)

  useEffect(() => {
    const id = `video-${Date.now()}`
    let sent = ''
    let positionMs = 0
    // Scrolling, the card's way in and a turned phone all move the hole, and no event tells of them all.
    let frame = requestAnimationFrame(function follow() {
      const { material, paused, rate } = latest.current
      const { left, top, width, height } = hole.current!.getBoundingClientRect()
      const control = {
        id,
        cardId,
        materialId: material.id,
        paused,
        rate,
        bounds: { left, top, width, height },
      }
      if (JSON.stringify(control) !== sent) host.send({ type: 'course-video', control })
      sent = JSON.stringify(control)
      frame = requestAnimationFrame(follow)
    })
    const unsubscribe = host.subscribeVideo((controlId, event) => {
      if (controlId !== id) return
      if (event.kind === 'geometry') latest.current.onSize(event)
      if (event.kind === 'error') latest.current.onError()
      if (event.kind === 'status' && event.status === 'paused') latest.current.onOutsidePause(true)
      if (event.kind === 'status' && event.status === 'playing')
        latest.current.onOutsidePause(false)
      if (event.kind !== 'position') return
      if (event.positionMs < positionMs) latest.current.onEnd() // the player has looped
      positionMs = event.positionMs
      latest.current.onPosition(positionMs)
    })
    return () => {
      cancelAnimationFrame(frame)
      unsubscribe()
      host.send({ type: 'course-video', clear: id })
    }
  }, [host, cardId, latest])

  return <div ref={hole} className="hole" />
}
