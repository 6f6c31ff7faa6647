import { useEffect, useState } from 'react'
import type { VideoMaterial } from '@/course/model/CourseCard'
import type { CourseMedia } from '@/course/player/host/protocol'
import { CLIP_MEDIA_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { useActive, useHost } from '../host'
import { Icon } from '../Icon'
import { Japanese } from '../Japanese'
import { useSpeech } from '../speech'
import { say } from '../texts'
import { Captions } from './Captions'
import { NativePicture } from './NativePicture'
import { PagePicture } from './PagePicture'

/** What both kinds of picture are told, and what they tell. Times are those of the material. */
export type PictureProps = {
  material: VideoMaterial
  paused: boolean
  rate: number
  onSize(size: { width: number; height: number }): void
  onPosition(positionMs: number): void
  /** The picture is back at its start. */
  onEnd(): void
  /** Somebody else has paused it, such as a call, or lets it go on. */
  onOutsidePause(paused: boolean): void
  onError(): void
}

type VideoProps = { cardId: string; material: VideoMaterial; captions: string | undefined }

const SLOW_RATE = 0.7
const SHOWN_HEIGHT = 1 - CLIP_MEDIA_PRESENTATION.sourceBottomCropRatio

/** Plays once by itself, and again at a tap. */
export function Video({ cardId, material, captions }: VideoProps) {
  const { nativeCourseVideo } = useHost().environment
  const [status, setStatus] = useState<'playing' | 'paused' | 'failed'>('playing')
  const [slow, setSlow] = useState(false)
  const [ratio, setRatio] = useState<number>()
  const [positionMs, setPositionMs] = useState(-1)
  const { media, askAgain } = useMedia(cardId, material.id)
  const { speakingId } = useSpeech()
  const paused = !useActive() || status !== 'playing' || speakingId !== undefined
  const isSubtitled = captions === 'source' || captions === 'sourceTarget'

  if (status === 'failed' || (media === 'failed' && !nativeCourseVideo)) {
    return (
      <div className="video-failure" role="status">
        {isSubtitled && material.fallbackText && <Japanese text={material.fallbackText} />}
        <p>{say('noVideo')}</p>
        <button
          className="link"
          aria-keyshortcuts="Space"
          onClick={() => {
            askAgain()
            setStatus('playing')
          }}
        >
          {say('tryAgain')}
        </button>
      </div>
    )
  }
  const found = media === 'failed' ? undefined : media
  const picture: PictureProps = {
    material,
    paused,
    rate: slow ? SLOW_RATE : 1,
    onSize: ({ width, height }) => setRatio(width / (height * SHOWN_HEIGHT)),
    onPosition: setPositionMs,
    onEnd: () => setStatus('paused'),
    onOutsidePause: (isPaused) => setStatus(isPaused ? 'paused' : 'playing'),
    onError: () => setStatus('failed'),
  }
  return (
    <figure className="video">
      <div
        className="picture"
        data-native={nativeCourseVideo}
        style={{ aspectRatio: ratio && String(ratio) }}
      >
        {nativeCourseVideo ? (
          <NativePicture cardId={cardId} {...picture} />
        ) : (
          found && <PagePicture source={found} {...picture} />
        )}
        <button
          className="toggle"
          aria-label={say(status === 'playing' ? 'pause' : 'play')}
          aria-keyshortcuts="Space"
          onClick={() => setStatus(status === 'playing' ? 'paused' : 'playing')}
        >
          {status === 'paused' && <Icon name="play" />}
        </button>
        <button
          className="slow"
          aria-pressed={slow}
          onClick={() => {
            setSlow(!slow)
            setStatus('playing')
          }}
        >
          {say('slow')}
        </button>
      </div>
      {isSubtitled && (
        <Captions
          transcript={
            found?.transcript ?? {
              targetText: material.fallbackText ?? '',
              chunks: null,
              tokens: [],
            }
          }
          positionMs={paused ? -1 : positionMs}
          translated={captions === 'sourceTarget'}
        />
      )}
    </figure>
  )
}

/** The application's own player needs no address from the page, which then asks only for the words. */
function useMedia(cardId: string, materialId: string) {
  const host = useHost()
  const [media, setMedia] = useState<CourseMedia | 'failed'>()
  const asks = useActive() && media === undefined
  useEffect(() => {
    if (!asks) return
    const transcriptOnly = host.environment.nativeCourseVideo
    host.request<CourseMedia | null>('media', { cardId, materialId, transcriptOnly }).then(
      (found) => setMedia(found ?? 'failed'),
      () => host.activity.getSnapshot().active && setMedia('failed'),
    )
  }, [host, cardId, materialId, asks])
  return { media, askAgain: () => setMedia(undefined) }
}
