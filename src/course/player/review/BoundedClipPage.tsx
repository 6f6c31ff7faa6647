/*
 * Plays one clip of a word in the shared clip screen. The grant and the media digest become a
 * playback source, which is merged into the step the screen shows. Local state follows the current
 * attempt at playing: its first frame, its error and its number. Retrying starts a new attempt and
 * asks the parent for a new grant, and mastering a word is reported to the parent once it is
 * stored.
 */
import { useMemo, useState, type ReactNode } from 'react'
import { appEnvironment } from '@/config/appEnvironment'
import { LearningFlowScreen } from '@/feed/clip/LearningFlowScreen'
import { ClipAwaitingCanvas } from '@/feed/pager/ClipAwaitingCanvas'
import { buildStep } from '@/learning/session/buildStep'
import type { FeedClip, FeedEntry } from '@/learning/session/FeedEntry'
import { setManualMastery } from '@/learning/study/commands/manualMastery'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { capturePlaybackFault } from '@/lib/errors/requestErrors'
import { playbackSourceFromGrant, type PlaybackGrant } from '@/lib/http/playbackSource'

type BoundedClipPageProps = {
  spaceId: string
  userId: string | null
  pageId: string
  card: FeedEntry
  clip: FeedClip
  header: ReactNode
  grant: PlaybackGrant | undefined
  grantPending: boolean
  /** The word isn't being learned, or has been mastered meanwhile. */
  readOnly: boolean
  active: boolean
  moving: boolean
  onRenewGrant(): void
  onMastered(identityId: string): void
}

/**
 * One attempt at playing. `shown` is unset until the first frame and keeps the mastery controls
 * disabled until then.
 */
type Playback = { attempt: number; shown?: boolean; error?: Error }

const NO_SOURCE = new LocalizedError('无法加载视频，请重试。')
const nothing = () => {}

/** A word of the lesson on one of its clips. Watching it is not counted as a review. */
export function BoundedClipPage(props: BoundedClipPageProps) {
  const { spaceId, pageId, card, clip, grant, readOnly, active, moving } = props
  const { mediaDigest } = clip.material
  const [playback, setPlayback] = useState<Playback>({ attempt: 0 })
  // Memoized so that a first frame or an error, which change only `playback`, don't hand the
  // screen a new step. A new grant does.
  const { source, step } = useMemo(() => {
    const source = playbackSourceFromGrant(
      appEnvironment.mediaWorkerBaseUrl,
      mediaDigest ?? '',
      grant,
    )
    const { step } = buildStep({ ...card, clip }, pageId)
    return {
      source,
      step: {
        ...step,
        clip: { ...step.clip, playbackUri: source?.uri, playbackHeaders: source?.headers },
      },
    }
  }, [card, clip, pageId, mediaDigest, grant])

  // A missing source is waited for only while grants are being fetched. After that the screen is
  // shown with NO_SOURCE, which offers a retry.
  if (!mediaDigest || (!source && props.grantPending))
    return <ClipAwaitingCanvas active={active && !moving} />
  const { identityId } = card.identity
  return (
    <LearningFlowScreen
      key={playback.attempt}
      spaceId={spaceId}
      userId={props.userId}
      headerLeading={props.header}
      step={step}
      playbackWindow={source?.window}
      active={active}
      visible={active}
      moving={moving}
      prepared
      readOnly={readOnly}
      disabled={readOnly || !playback.shown}
      mediaError={playback.error ?? (source ? null : NO_SOURCE)}
      onFirstFrame={() => setPlayback((now) => ({ ...now, shown: true }))}
      onPlaybackEnded={nothing}
      onPlaybackError={(error) => {
        capturePlaybackFault('course_review', error, { clipId: clip.clipId, stepId: step.stepId })
        setPlayback((now) => ({ ...now, error }))
      }}
      onRetryMedia={() => {
        // Replaces the whole state, so `shown` and `error` are dropped, and the new number, say 1
        // after 0, remounts the screen through its key.
        setPlayback({ attempt: playback.attempt + 1 })
        props.onRenewGrant()
      }}
      onConfirmMastery={async (celebrate) => {
        // The order matters: a failed save rejects before anything is celebrated, and the parent
        // hears of it last, because that turns the page read-only.
        if (readOnly) return
        await setManualMastery(spaceId, identityId, true)
        await celebrate()
        props.onMastered(identityId)
      }}
    />
  )
}
