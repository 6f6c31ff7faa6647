import { memo, useEffect, useState } from 'react'
import { View } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import { recallWordOf } from '@/learning/recall/feed/recallSpeech'
import { LearningTargetController } from '@/playback/lookup/LearningTargetController'
import { SubtitleLookupOverlayController } from '@/playback/lookup/SubtitleLookupOverlayController'
import { SubtitleWordDetailController } from '@/playback/lookup/SubtitleWordDetailController'
import { useSubtitleLookup } from '@/playback/lookup/useSubtitleLookup'
import type { SubtitleFrame } from '@/playback/subtitles/useSubtitleFrame'
import { RecallPage } from './page/RecallPage'
import type { RecallPagerProps } from './page/RecallPageProps'
import { useQuestionView } from './page/useQuestionView'
import { useRecallMedia, type RecallMediaInputs } from './useRecallMedia'
import { useRecallWordIntro } from './useRecallWordIntro'

export type RecallClipControllerProps = RecallPagerProps &
  RecallMediaInputs & {
    pageId: string
    onOverlayChange: (pageId: string, open: boolean) => void
  }

/** One page of a round of review, with its video, its spoken word and its dictionary. */
export const RecallClipController = memo(function RecallClipController(
  props: RecallClipControllerProps,
) {
  useTranslation()
  const { pageId, space: spaceId, item, extraClip, active, moving, onOverlayChange } = props
  const { task, card } = item
  const { clip, transcript, exposed } = useQuestionView(props)
  const { clipId } = clip
  const pageKey = extraClip ? `${task.id}:${clipId}` : task.id
  const media = useRecallMedia(props, pageKey)

  // The dictionary would give the answer away.
  const canLookUp = exposed && active && !moving && !media.materialStale
  const contentKey = clip.material.contentProjectionDigest
  const lookup = useSubtitleLookup({ spaceId, clipId, contentKey, enabled: canLookUp })
  const [subtitleFrame, setSubtitleFrame] = useState<SubtitleFrame | null>(null)
  const [isTargetOpen, setTargetOpen] = useState(false)

  const overlayOpen = active && (isTargetOpen || lookup.paused)
  useEffect(() => {
    onOverlayChange(pageId, overlayOpen)
    return () => onOverlayChange(pageId, false)
  }, [onOverlayChange, pageId, overlayOpen])

  const intro = useRecallWordIntro({
    active,
    moving,
    overlayOpen,
    scope: pageKey,
    hasError: media.mediaError !== undefined,
    autoPlayIntro: !exposed,
    word: recallWordOf(item),
  })

  const answerSide = exposed && {
    onSubtitleSelect: lookup.select,
    onSubtitleFrameChange: setSubtitleFrame,
    revealedTargetHeader: (
      <LearningTargetController
        key={`${spaceId}:${clipId}:${card.identity.targetId}`}
        spaceId={spaceId}
        target={card.identity}
        identityId={card.identity.identityId}
        fallbackMeaning={task.meaning}
        transcript={transcript}
        enabled={canLookUp}
        speaking={intro.targetSpeaking}
        onVisibilityChange={setTargetOpen}
      />
    ),
    lookupOverlay: (
      <SubtitleLookupOverlayController
        key={lookup.scope}
        state={lookup.state}
        subtitleFrame={subtitleFrame}
        observedClip={active ? clipId : undefined}
        onOpenDictionary={lookup.openDictionary}
        onClose={lookup.close}
        onRetry={lookup.retry}
      />
    ),
  }
  return (
    <View className="flex-1">
      <SubtitleWordDetailController
        {...{ spaceId, clipId }}
        state={lookup.state}
        onBack={lookup.closeDictionary}
        onSaved={lookup.vocabularySaved}
      />
      <RecallPage
        key={pageKey}
        {...props}
        {...media}
        {...answerSide}
        paused={overlayOpen}
        subtitleSelectedKey={lookup.selectedKey}
        subtitleFocusedKey={lookup.focusedKey}
        wordVideoPaused={intro.videoPaused}
        wordSpeaking={intro.targetSpeaking}
        audioVisual={intro.videoVisual}
        onReplayWord={intro.playWordOnce}
        onWordPauseTap={intro.onUserPauseTap}
      />
    </View>
  )
})
