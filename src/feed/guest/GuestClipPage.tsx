/*
 * Shows one clip of the guest feed, or an error screen with a retry when no media source can be
 * made for it. PlayableClip turns the clip into a learning step for LearningFlowScreen and turns
 * the player's events into progress on the shared wait handle. The wait ends as ready once the
 * page is active, visible and has a frame without an error, or as unavailable when the screen
 * reports that it shows the clip so. Saving and questions are switched off, and confirming mastery
 * leads to sign-in.
 */
import { memo, useEffect, useEffectEvent, useMemo, useState } from 'react'
import { LearningFlowScreen } from '@/feed/clip/LearningFlowScreen'
import { feeds } from '@/learning/session/feedObservation'
import type { LearningStep } from '@/learning/session/LearningStep'
import type { VideoWaitHandle } from '@/learning/session/videoWait'
import { errorText } from '@/lib/errors/errorText'
import { capturePlaybackFault } from '@/lib/errors/requestErrors'
import type { PlaybackSource } from '@/lib/http/playbackSource'
import { debugLog } from '@/lib/telemetry/debugLog'
import { ServiceErrorScreen } from '@/ui/errors/ServiceErrorScreen'
import type { GuestFeed } from './GuestFeed'
import type { GuestClip } from './guestFeedState'
import { guestMediaSource } from './guestMedia'
import { guestLoadError } from './guestReads'

type GuestClipPageProps = LearningStep['target'] & {
  id: string
  token: string
  clip: GuestClip
  prepared: boolean
  active: boolean
  visible: boolean
  moving: boolean
  feed: GuestFeed
  wait: VideoWaitHandle
  onSignIn: () => void
  onVisualReady?: () => void
}

export const GuestClipPage = memo(function GuestClipPage(props: GuestClipPageProps) {
  const { token, clip, targetId, feed } = props
  const source = guestMediaSource(token, clip)
  if (source) return <PlayableClip {...props} source={source} />
  // Retrying asks the feed to renew the page this clip came from, identified by its target and
  // pageAfter, rather than trying the same source again.
  const renew = () => feed.renewPage({ targetId, after: clip.pageAfter })
  return <ServiceErrorScreen error={guestLoadError()} onRetry={renew} />
})

function PlayableClip({ source, ...props }: GuestClipPageProps & { source: PlaybackSource }) {
  const { id: stepId, targetId, writtenForm, reading, clip, wait, onSignIn, onVisualReady } = props
  const { active, visible, prepared, moving } = props
  const [mediaError, setMediaError] = useState<Error>()
  const [hasFrame, setHasFrame] = useState(false)
  // Keeps the same object while its three fields are unchanged, although the step around it is new
  // on every render.
  const target = useMemo(
    () => ({ targetId, writtenForm, reading }),
    [targetId, writtenForm, reading],
  )
  // A poster of null becomes undefined here; the address and headers for playback come from the
  // source, not from the clip.
  const step: LearningStep = {
    stepId,
    target,
    isClipSaved: false,
    question: { type: 'no_question' },
    clip: {
      ...clip,
      poster: clip.poster ?? undefined,
      playbackUri: source.uri,
      playbackHeaders: source.headers,
    },
  }

  const isSeen = active && visible
  // Names this page to the wait handle, so each report carries the target and step it belongs to.
  const scope = { group: targetId, page: stepId }
  const endWait = (outcome: 'ready' | 'unavailable') => {
    wait.finish(outcome, scope)
    onVisualReady?.()
  }
  // A neighbour has its first frame before it is selected, and doesn't say so a second time.
  const reportFrame = useEffectEvent(() => endWait('ready'))
  // A neighbour can have hasFrame true while inactive, which keeps this false. Selecting it flips
  // this to true without a new player event, and that change is what ends the wait.
  const showsFrame = isSeen && hasFrame && !mediaError
  // Depends on showsFrame alone, so new callbacks or a new scope don't report the same frame
  // again; reportFrame still reads their latest values.
  useEffect(() => {
    if (showsFrame) reportFrame()
  }, [showsFrame])

  return (
    <LearningFlowScreen
      {...{ step, active, visible, prepared, moving, mediaError }}
      feedAudience="guest"
      spaceId=""
      playbackWindow={source.window}
      onReady={() => isSeen && wait.stage('first_frame', scope)}
      onFirstFrame={() => setHasFrame(true)}
      onReleased={() => setHasFrame(false)}
      onUnavailableDisplayed={() => {
        // The feed is told only if it has a correlation for this clip, but the wait ends either
        // way, so it isn't left open.
        if (feeds.guest.correlation(clip.clipId)) feeds.guest.unavailable('media_unavailable')
        endWait('unavailable')
      }}
      onPlaybackError={(error) => {
        debugLog('playback', 'player error', { stepId, error: errorText(error), outcome: 'failed' })
        capturePlaybackFault('guest_feed', error, { clipId: clip.clipId, stepId })
        // Setting the error also makes showsFrame false, so a failed clip isn't reported as ready
        // even if it had shown a frame.
        setMediaError(error)
      }}
      onRetryMedia={() => {
        setMediaError(undefined)
        setHasFrame(false) // the new surface has shown nothing yet
      }}
      onPlaybackEnded={() => {}}
      onRequireAccount={onSignIn}
      onConfirmMastery={async () => onSignIn()}
    />
  )
}
