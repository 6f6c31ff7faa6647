import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { PlaybackFailureError } from '@/lib/errors/requestErrors'
import { retainMediaSource } from '@/media/cache/retainMedia'
import type { ClipSurfaceConfiguration, ClipSurfaceEvents } from '@/platform/clip-surface/contract'
import type { Size } from '@/ui/clip-geometry/clipGeometry'
import { CLIP_MEDIA_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'

export type ClipMedia = {
  source?: string
  sourceHeaders?: Readonly<Record<string, string>>
  /** Only its ratio counts: it is the guess until the picture is known. */
  poster?: Size | null
  playbackStartMs?: number
  playbackEndMs?: number
  /** Without it no surface is mounted. */
  prepared?: boolean
  /** Taking it back mounts a fresh surface. */
  failed?: boolean
  sharedFeedAudio?: boolean
  onPlaybackError?: (error: PlaybackFailureError) => void
  onMediaDuration?: (durationMs: number) => void
  onReady?: () => void
  /** The canvas has let go of its source. */
  onReleased?: () => void
  onFirstFrame?: () => void
}

/** What one instance of the surface has reported. */
type Reported = {
  key: string
  status: 'loading' | 'buffering' | 'ready'
  displayed: boolean
  picture?: Size
}

export const isLandscape = (size: Size | null | undefined): boolean =>
  !size || size.width >= size.height

/** The life of a page's surface: when it is mounted or replaced, and what it has shown so far. */
export function useClipSurface(media: ClipMedia) {
  const { source, prepared = true } = media
  const configuration = prepared ? configurationOf(media) : undefined
  const attached = configuration !== undefined
  const key = useSurfaceKey(media, attached)

  const fresh: Reported = { key, status: 'loading', displayed: false }
  const [stored, setReported] = useState(fresh)
  const { status, displayed, picture } = stored.key === key ? stored : fresh
  const report = (change: Partial<Reported>) =>
    setReported((now) => ({ ...(now.key === key ? now : fresh), ...change }))

  // Events of an instance that has been replaced may still be on their way.
  const currentKey = useRef(key)
  useLayoutEffect(() => {
    currentKey.current = key
  }, [key])
  const whileCurrent =
    <Payload extends unknown[]>(handle: (...payload: Payload) => void) =>
    (...payload: Payload) => {
      if (currentKey.current === key) handle(...payload)
    }

  const released = useEffectEvent(() => media.onReleased?.())
  useEffect(() => {
    if (!attached || !source) return
    const release = retainMediaSource(source)
    return () => {
      release()
      released()
    }
  }, [attached, source])

  const events: ClipSurfaceEvents = {
    onGeometry: whileCurrent(({ width, height }) => report({ picture: { width, height } })),
    onStatus: whileCurrent(({ state, durationMs = 0 }) => {
      report({ status: state === 'loading' || state === 'buffering' ? state : 'ready' })
      if (state === 'ready') media.onReady?.()
      if (durationMs > 0) media.onMediaDuration?.(durationMs)
    }),
    onFirstFrame: whileCurrent(() => {
      report({ displayed: true })
      media.onFirstFrame?.()
    }),
    onFailure: whileCurrent((failure) =>
      media.onPlaybackError?.(new PlaybackFailureError(failure)),
    ),
  }
  return {
    key,
    configuration,
    status,
    displayed,
    isVisible: displayed || picture !== undefined,
    landscape: isLandscape(picture ?? media.poster),
    events,
    whileCurrent,
  }
}

function configurationOf(media: ClipMedia): ClipSurfaceConfiguration | undefined {
  const { source, playbackStartMs: startMs, playbackEndMs: endMs } = media
  if (!source || startMs == null || endMs == null) return undefined
  return {
    uri: source,
    headers: media.sourceHeaders,
    startMs,
    endMs,
    foregroundTop: CLIP_MEDIA_PRESENTATION.foregroundTopRatio,
    foregroundHeight: CLIP_MEDIA_PRESENTATION.foregroundHeightRatio,
    sourceBottomCrop: CLIP_MEDIA_PRESENTATION.sourceBottomCropRatio,
    ...(media.sharedFeedAudio && { sharedFeedAudio: true }),
  }
}

/**
 * Changes whenever a new instance is needed. It is only a count: keys turn up in React's warnings,
 * and what it counts holds a token.
 */
function useSurfaceKey(media: ClipMedia, attached: boolean): string {
  const { source, sourceHeaders, playbackStartMs, playbackEndMs, failed = false } = media
  const window = [playbackStartMs, playbackEndMs]
  const identity = JSON.stringify([
    attached,
    source,
    sourceHeaders,
    window,
    !!media.sharedFeedAudio,
  ])
  const [seen, setSeen] = useState({ identity, failed, generation: 0 })
  const isNew = identity !== seen.identity || (seen.failed && !failed)
  const generation = seen.generation + (isNew ? 1 : 0)
  if (isNew || failed !== seen.failed) setSeen({ identity, failed, generation })
  return `surface:${generation}`
}
