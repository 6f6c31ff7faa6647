import { memo } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { ClipHeaderMoreButton } from '@/feed/controls/ClipHeaderMoreButton'
import { ClipSideAction } from '@/feed/controls/ClipSideAction'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { ClipActionBar } from '@/feed/pager/ClipActionBar'
import { ClipScene } from '@/feed/pager/ClipScene'
import { ClipSubtitleSlot } from '@/feed/pager/ClipSubtitleSlot'
import { FeedControls, useOptionalFeedLayout } from '@/feed/pager/FeedLayout'
import { useHorizontalBrowse } from '@/feed/pager/HorizontalBrowse'
import { ScalingDotsWindow } from '@/feed/pager/ScalingDotsWindow'
import { SCENE_MEASURES, VIDEO_BAND_BOTTOM } from '@/feed/pager/sceneMeasures'
import { t, useTranslation } from '@/i18n/translator'
import { ClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { CLIP_RAIL_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import type { StandardWordCard } from './StandardWordCard'
import { FlipCard } from './word/FlipCard'
import { WordCardLowerSlot } from './word/WordCardLowerSlot'
import { wordCardContent } from './word/wordCardContent'

export type WordCardSpeech = {
  /** The headword. */
  speaking?: boolean
  loadingSpeech?: boolean
  /** A phrase or a related word, by its text. */
  speakingText?: string | null
  loadingSpeechText?: string | null
  speechError?: string | null
  onSpeak?: () => void
  onSpeakText?: (text: string, reading?: string) => void
}

export type StandardWordCardPageProps = WordCardSpeech & {
  card: StandardWordCard
  /** Without the dots of the word's other pages. */
  solo?: boolean
  headerLeading?: ReactNode
  mastered?: boolean
  onToggleMastered?: () => void
  onExplain?: () => void
  onMore?: () => void
}

const { endInset } = CLIP_RAIL_PRESENTATION

const RAIL = { margin: 6, height: 30, gap: 16 }
const COMPACT_RAIL = { margin: 2, height: 28, gap: 10 }

/** The page in front of a word's clips: the word itself, with its details on the back. */
export const StandardWordCardPage = memo(function StandardWordCardPage(
  props: StandardWordCardPageProps,
) {
  useTranslation()
  const { card, solo, headerLeading, mastered, onToggleMastered, onExplain, onMore, ...speech } =
    props
  const tier = useFeedScreenTier()
  const { margin, height, gap } = tier === 'compact' ? COMPACT_RAIL : RAIL
  const topInset = useOptionalFeedLayout()?.top ?? 0
  const browse = useHorizontalBrowse()
  return (
    <ClipLightBackdrop value>
      <ClipScene testID="standard-word-card-page">
        {/* The card ends where the video of the next page does. */}
        <View
          className="absolute inset-x-0 top-0"
          style={{ height: VIDEO_BAND_BOTTOM, paddingTop: topInset + margin + height + gap }}
        >
          <View testID="word-card-stage" className="flex-1" style={{ marginHorizontal: endInset }}>
            <FlipCard card={card} {...speech} />
          </View>
        </View>
        <FeedControls>
          <View
            testID="clip-top-rail"
            className="pointer-events-box-none items-center justify-center px-10"
            style={{
              height,
              marginTop: margin,
              marginHorizontal: endInset,
            }}
          >
            {headerLeading}
            {onMore && (
              <View className="absolute inset-y-0 right-0 justify-center">
                <ClipHeaderMoreButton onPress={onMore} />
              </View>
            )}
          </View>
        </FeedControls>
        <ClipSubtitleSlot testID="word-card-lower-slot">
          <WordCardLowerSlot content={wordCardContent(card)} speech={speech} />
        </ClipSubtitleSlot>
        <ClipActionBar
          left={
            <ClipSideAction
              icon="clip.mastered"
              iconWeight={mastered ? 'fill' : 'regular'}
              tone="known"
              active={mastered}
              label={t(mastered ? '已掌握' : '掌握')}
              onPress={onToggleMastered}
            />
          }
          right={
            onExplain && (
              <ClipSideAction
                icon="clip.explain"
                emphasis="primary"
                label={t('AI 讲解')}
                onPress={onExplain}
              />
            )
          }
        />
        {!solo && browse.total > 1 && (
          <ScalingDotsWindow
            total={browse.total}
            activeIndex={browse.index}
            hasLeadingCard={browse.hasLeadingCard}
            top={VIDEO_BAND_BOTTOM}
            topOffset={SCENE_MEASURES[tier].dotsOffset}
            onSelect={browse.selectIndex}
          />
        )}
      </ClipScene>
    </ClipLightBackdrop>
  )
})
