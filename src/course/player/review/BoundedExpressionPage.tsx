/*
 * Shows an expression as text with an optional reading, meaning and pronunciation button. The
 * entry turns a review item into a card and connects it to the audio hook; the page below it takes
 * plain props and draws the card's utterance. Layout reports back through onReady, and a tap on
 * the button goes through onPlay with the id of the audio material. Sizes are computed once in the
 * page and passed down.
 */
import { useMemo, type ReactNode } from 'react'
import { Pressable, useWindowDimensions, View } from 'react-native'
import { cardBlocks } from '@/course/model/cardContent'
import type { CourseCard, UtteranceBlock } from '@/course/model/CourseCard'
import { FeedControls } from '@/feed/pager/FeedLayout'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import {
  COURSE_FEED_LAYOUT,
  courseReadingGeometry,
  type CourseReadingGeometry,
} from '@/ui/clip-geometry/coursePresentation'
import { FieldError } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { expressionCard, type LessonReviewItem } from './lessonReviewItems'
import { useCourseAudio } from './useCourseAudio'

type ExpressionEntryProps = {
  item: LessonReviewItem
  active: boolean
  selected: boolean
  header: ReactNode
}

type BoundedExpressionPageProps = {
  card: CourseCard
  header?: ReactNode
  error?: string
  onReady?(): void
  /** Without it, nothing can be played now. */
  onPlay?(materialId: string): void
}

const { japaneseFamily, bodyFamily } = nativeVisualTokens.coursePresentation
/** However wide the window is, the feed is no wider than this. */
const WIDEST_FEED = 480
const LINE_HEIGHT = 1.4
/** A sentence as large as a word would fall apart into lines of a few characters. */
const SENTENCE = { minLength: 8, scale: 2 / 3 }

export function ExpressionEntry({ item, active, selected, header }: ExpressionEntryProps) {
  // Keeps the same card object for the audio hook as long as the item is the same.
  const card = useMemo(() => expressionCard(item), [item])
  useTranslation()
  // `active` and `selected` go in separately, because a page can stay selected while something
  // covers it. The button gets `play` only while the page is active.
  const { play, error, onReady } = useCourseAudio(card, { active, selected })
  return (
    <BoundedExpressionPage
      card={card}
      header={header}
      error={error && t(error)}
      onReady={onReady}
      onPlay={active ? play : undefined}
    />
  )
}

/** An expression without a clip: how it is written, what it means and how it sounds. */
export function BoundedExpressionPage({
  card,
  header,
  error,
  onReady,
  onPlay,
}: BoundedExpressionPageProps) {
  const { width, height } = useWindowDimensions()
  // Only the width is capped: a window 1024 wide is measured as 480, with its full height.
  const sizes = courseReadingGeometry(Math.min(width, WIDEST_FEED), height)
  // The first utterance is the one shown. A card without one renders nothing, so onReady isn't
  // called for it either.
  const utterance = cardBlocks(card).find((block) => block.kind === 'utterance')
  if (!utterance) return null
  // onReady waits for a layout with a real width and height, so a page that is mounted but still
  // has no size doesn't count as ready. It can be called again on later layouts.
  return (
    <FeedControls>
      <View
        testID="bounded-expression"
        className="flex-1"
        style={{
          paddingHorizontal: sizes.side,
          paddingTop: COURSE_FEED_LAYOUT.top,
          paddingBottom: sizes.bottom,
        }}
        onLayout={({ nativeEvent: { layout } }) =>
          layout.width > 0 && layout.height > 0 && onReady?.()
        }
      >
        <View className="items-center">{header}</View>
        <View className="flex-1 justify-center gap-3">
          <CourseUtterance {...utterance} sizes={sizes} onPlay={onPlay} />
          {error !== undefined && <FieldError className="self-center">{error}</FieldError>}
        </View>
      </View>
    </FeedControls>
  )
}

type Speaking = Pick<BoundedExpressionPageProps, 'onPlay'> & { sizes: CourseReadingGeometry }

function CourseUtterance({
  text,
  reading,
  meaning,
  audioMaterialId,
  sizes,
  onPlay,
}: UtteranceBlock & Speaking) {
  // Derives the line height from the font size, so that scaled-down sentences keep the same
  // proportions.
  const face = (fontFamily: string, fontSize: number) => ({
    fontFamily,
    fontSize,
    lineHeight: fontSize * LINE_HEIGHT,
  })
  // Seven characters still get the full size and eight get two thirds: a word size of 48 becomes
  // 32.
  const scale = text.length < SENTENCE.minLength ? 1 : SENTENCE.scale
  // A reading equal to the text would only repeat it and is left out, as are an empty reading and
  // an empty meaning. The button depends on the material id alone, so it keeps its place while
  // nothing can be played.
  return (
    <View className="items-center">
      <Text
        language="ja"
        accessibilityLanguage="ja-JP"
        className="text-center"
        style={face(japaneseFamily, sizes.wordSize * scale)}
      >
        {text}
      </Text>
      {!!reading && reading !== text && (
        <Text
          language="ja"
          className="text-center text-ink-tertiary"
          style={face(bodyFamily, sizes.bodySize)}
        >
          {reading}
        </Text>
      )}
      {!!meaning && (
        <Text
          className="text-center text-ink-secondary"
          style={[
            face(bodyFamily, sizes.wordMeaningSize),
            { marginTop: sizes.exampleTranslationTop },
          ]}
        >
          {meaning}
        </Text>
      )}
      {audioMaterialId !== undefined && (
        <CoursePronunciation materialId={audioMaterialId} sizes={sizes} onPlay={onPlay} />
      )}
    </View>
  )
}

/**
 * Without onPlay the button stays visible but is disabled, both for touch and for assistive
 * technology.
 */
function CoursePronunciation({ materialId, sizes, onPlay }: Speaking & { materialId: string }) {
  useTranslation()
  return (
    <Pressable
      testID={`course-audio-${materialId}`}
      role="button"
      aria-label={t('标准发音')}
      aria-disabled={!onPlay}
      disabled={!onPlay}
      className="items-center justify-center rounded-2xl active:bg-fill"
      style={{ width: sizes.audioSize, height: sizes.audioSize, marginTop: sizes.audioTop }}
      onPress={() => onPlay?.(materialId)}
    >
      <BrandIcon
        name="media.speak"
        size={sizes.exampleIcon}
        className="text-ink-secondary"
        aria-hidden
      />
    </Pressable>
  )
}
