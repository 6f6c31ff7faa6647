import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { appEnvironment } from '@/config/appEnvironment'
import { t } from '@/i18n/translator'
import { recallMaterialQuery, type RecallItem } from '@/learning/recall/recallItem'
import type { FeedClip } from '@/learning/session/FeedEntry'
import { capturePlaybackFault } from '@/lib/errors/requestErrors'
import { playbackSourceFromGrant, type PlaybackGrant } from '@/lib/http/playbackSource'
import { usePlaybackFeedback } from '@/playback/sequence/usePlaybackFeedback'

export type RecallMediaInputs = {
  space: string
  item: RecallItem
  /** A further example, in place of the question's own clip. */
  extraClip?: FeedClip
  active: boolean
  moving: boolean
  playback?: PlaybackGrant
  /** Grants are being renewed: one that is missing may still come. */
  playbackPending: boolean
  retryPlayback: () => void
}

/** What a recall page plays, or why it can't. */
export function useRecallMedia(inputs: RecallMediaInputs, pageKey: string) {
  const { space, item, extraClip, active, moving, playback, playbackPending } = inputs
  const { clipId, material } = extraClip ?? item.card.clip
  const [mediaAttempt, setMediaAttempt] = useState(0)
  const [failure, setFailure] = useState<Error>()

  // Only a question can go out of date: an example asks nothing about its clip.
  const isQuestion = extraClip === undefined
  const check = useQuery({ ...recallMaterialQuery(space, item), enabled: active && isQuestion })
  const isReady = !isQuestion || check.data === true
  const materialStale = isQuestion && check.data === false
  const source = playbackSourceFromGrant(
    appEnvironment.mediaWorkerBaseUrl,
    material.mediaDigest ?? '',
    playback,
  )
  const hasFailed =
    failure !== undefined ||
    (isQuestion && check.isError) ||
    (isReady && !source && !playbackPending)

  const retry = () => {
    setFailure(undefined)
    setMediaAttempt((count) => count + 1)
    inputs.retryPlayback()
    if (isQuestion) void check.refetch()
  }
  const feedback = usePlaybackFeedback({
    clipId: pageKey,
    active: active && !moving,
    failure,
    retry,
  })
  return {
    media: isReady ? source : undefined,
    mediaError: mediaErrorOf({ materialStale, hasFailed }),
    materialStale,
    mediaAttempt,
    onRetryMedia: retry,
    onBufferingChange: feedback.onBufferingChange,
    onPlaybackIntentChange: feedback.onPlaybackIntentChange,
    onPlaybackError(error: Error): void {
      feedback.onPlaybackFailure()
      capturePlaybackFault('recall', error, { clipId })
      setFailure(error)
    },
  }
}

function mediaErrorOf({
  materialStale,
  hasFailed,
}: Record<'materialStale' | 'hasFailed', boolean>) {
  if (materialStale) return t('学习资料已更新，请跳过这题。')
  return hasFailed ? t('无法加载视频，请重试。') : undefined
}
