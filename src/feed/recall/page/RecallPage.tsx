import { useState } from 'react'
import { View } from 'react-native'
import { ClipCanvas } from '@/feed/clip/ClipCanvas'
import { VIDEO_BAND } from '@/feed/pager/sceneMeasures'
import { useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import { MediaFailure } from '@/ui/notices/notices'
import burstPoster from '../../../../assets/animations/mastery-success-poster.webp'
import burst from '../../../../assets/animations/mastery-success.riv'
import { AnswerDock, QuestionCue } from './questionSide'
import { RecallHeader } from './RecallHeader'
import type { RecallPageProps } from './RecallPageProps'
import { RevealedPanel } from './RevealedPanel'
import { useRecallPage, type RecallPartProps } from './useRecallPage'

const BURST_SIZE = { width: 64, height: 64 }
const keepLooping = () => {}

/** A question on its clip, or a further example of its word. It holds nothing of the round. */
export function RecallPage(page: RecallPageProps) {
  useTranslation()
  const { item, media, mediaError, active, moving, paused, wordVideoPaused } = page
  const view = useRecallPage(page)
  const { material } = view.clip
  const [dockHeight, setDockHeight] = useState(0)
  const [peeking, setPeeking] = useState(false)
  return (
    <ClipCanvas
      key={`${item.task.id}:${page.mediaAttempt}`}
      source={media?.uri}
      sourceHeaders={media?.headers}
      poster={material.poster}
      playbackStartMs={media?.window?.startMs ?? material.playbackStartMs}
      playbackEndMs={media?.window?.endMs ?? material.playbackEndMs}
      active={active}
      moving={moving}
      paused={!view.isSettled || paused || wordVideoPaused}
      hidePauseArtwork={wordVideoPaused}
      audioVisual={page.audioVisual}
      onPauseTap={page.onWordPauseTap}
      onPlaybackEnded={keepLooping}
      onPlaybackError={page.onPlaybackError}
      onBufferingChange={page.onBufferingChange}
      onPlaybackIntentChange={page.onPlaybackIntentChange}
      failed={!!mediaError}
      failureLayer={
        mediaError && !view.exposed ? (
          <MediaFailure title={mediaError} retry={view.retryMedia} />
        ) : undefined
      }
      lowerInset={dockHeight}
      fillLowerLayer
      lowerLayer={<QuestionCue {...{ page, view, peeking }} onPeek={() => setPeeking(!peeking)} />}
      footer={<AnswerDock view={view} onHeight={setDockHeight} />}
      overlayLayer={view.exposed && <RevealedOverlay page={page} view={view} />}
    >
      <RecallHeader page={page} view={view} />
    </ClipCanvas>
  )
}

const RevealedOverlay = ({ page, view }: RecallPartProps) => (
  <>
    <RevealedPanel page={page} view={view} />
    {view.bursts && (
      <View
        testID="recall-mastery-burst"
        className="pointer-events-none absolute right-4"
        style={{ top: VIDEO_BAND.top, marginTop: MEMORY_LADDER_MOTION.revealedBottomPad }}
      >
        <RiveArtwork
          source={burst}
          poster={burstPoster}
          playing
          onFinish={view.endBurst}
          style={BURST_SIZE}
        />
      </View>
    )}
    {page.lookupOverlay}
  </>
)
