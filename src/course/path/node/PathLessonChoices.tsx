/*
 * Lists a node's lessons as buttons in a scroll view of limited height. `PathLessonChoices`
 * matches an opening error to its lesson and decides what a press does, and `Choice` draws the row
 * from that. Nothing is remembered between renders: a press calls `onChoose` or the error's
 * `retry`, and the outcome returns through the props.
 */
import { ScrollView, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { Button } from '@/ui/Button'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import complete from '../../../../assets/course-path-status/complete.webp'
import skipped from '../../../../assets/course-path-status/skipped.webp'
import { SquareArtwork } from '../artwork/SquareArtwork'
import { COURSE_PATH_LAYOUT } from '../coursePathLayout'
import type { PathOpeningError } from '../LearningPathPatternProps'
import type { PathLessonChoice } from '../model/pathNodeStates'
import { lessonChoiceTexts } from './lessonPopoverTexts'

type PathLessonChoicesProps = {
  lessons: readonly PathLessonChoice[]
  ready: boolean
  /**
   * The list scrolls beyond this height and stays smaller when its rows need less. The card passes
   * a share of the window height.
   */
  maxHeight: number
  openingError?: PathOpeningError
  onChoose: (lessonId: string) => void
}

const { popupTitleGap, popupRadius, startHeight, node } = COURSE_PATH_LAYOUT
/** A lesson can be called by a sentence that it teaches. */
const KANA = /[\p{Script=Hiragana}\p{Script=Katakana}]/u

/** The lessons of a node that lies ahead or was skipped. */
export function PathLessonChoices({
  lessons,
  ready,
  maxHeight,
  openingError,
  onChoose,
}: PathLessonChoicesProps) {
  return (
    <ScrollView
      nestedScrollEnabled
      style={{ maxHeight, marginTop: popupTitleGap }}
      contentContainerClassName="rings-inside gap-2"
    >
      {lessons.map((lesson) => {
        // An error names one lesson, so only that row turns into a retry button. The others keep
        // their normal look and action.
        const error = openingError?.lessonId === lesson.id ? openingError : undefined
        // A pending lesson is disabled in every case. A row with an error can be pressed even when
        // `ready` is false, since retrying is the way forward, and its press runs `retry` instead
        // of `onChoose`. The remaining rows wait for `ready`.
        return (
          <Choice
            key={lesson.id}
            lesson={lesson}
            error={error}
            disabled={lesson.pending || (!error && !ready)}
            onPress={error?.retry ?? (() => onChoose(lesson.id))}
          />
        )
      })}
    </ScrollView>
  )
}

/**
 * Shared with the start button of the popover card. It is hidden from screen readers because the
 * buttons around it name the action in their own labels.
 */
export function PathRetryIcon() {
  return (
    <BrandIcon
      name="action.reset"
      size={nativeVisualTokens.button.iconSize}
      className="shrink-0 text-path-current-popup-detail"
      aria-hidden
    />
  )
}

type ChoiceProps = {
  lesson: PathLessonChoice
  /**
   * Given only to the row whose lesson failed to open. It changes the surface, the ink and the
   * trailing part of the row, and has the status line announced politely.
   */
  error?: PathOpeningError
  disabled: boolean
  onPress: () => void
}

function Choice({ lesson, error, disabled, onPress }: ChoiceProps) {
  // Both texts also go into the spoken label, after the title. In a row with an error the icon
  // replaces the visible `action`, so the label is where it is still told. The title is marked as
  // Japanese as soon as it holds one kana: 猫が好き has が and gets `ja`, while 学习 has none and leaves
  // the language unset.
  const { status, action } = lessonChoiceTexts(lesson, error)
  return (
    <Button
      testID={`path-lesson-${lesson.id}`}
      variant="plain"
      size="content"
      aria-label={t('{{title}}，{{status}}，{{action}}', { title: lesson.title, status, action })}
      disabled={disabled}
      onPress={onPress}
      className={cn(
        'justify-start border border-rule px-3 py-2',
        error ? 'bg-path-popup-detail-surface' : 'bg-canvas active:bg-fill',
      )}
      style={{ minHeight: startHeight, borderRadius: popupRadius }}
    >
      {lesson.status === 'upcoming' ? (
        <View className="mx-[1.5px] size-4 rounded-full border border-ink-tertiary" />
      ) : (
        <SquareArtwork
          source={lesson.status === 'done' ? complete : skipped}
          size={node.badge.size}
        />
      )}
      <View className="min-w-0 flex-1">
        {/* The pale surface of an error is the same in both themes, and so has to be its ink. */}
        <Text
          typography="label"
          weight="bold"
          numberOfLines={1}
          language={KANA.test(lesson.title) ? 'ja' : undefined}
          className={cn(error && 'text-black')}
        >
          {lesson.title}
        </Text>
        <Text
          typography="footnote"
          weight="regular"
          numberOfLines={1}
          aria-live={error ? 'polite' : undefined}
          className={error ? 'text-path-current-popup-detail' : 'text-ink-secondary'}
        >
          {status}
        </Text>
      </View>
      {error ? (
        <PathRetryIcon />
      ) : (
        <Text
          typography="footnote"
          weight="bold"
          className="max-w-1/3 shrink text-right text-learning"
        >
          {action}
        </Text>
      )}
    </Button>
  )
}
