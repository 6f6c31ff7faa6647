import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { useHorizontalBrowse } from '@/feed/pager/HorizontalBrowse'
import { UNDER_VIDEO_BAND } from '@/feed/pager/sceneMeasures'
import { t, useTranslation } from '@/i18n/translator'
import { MEMORY_LADDER_MOTION } from '@/learning/recall/memoryLadderMotion'
import type { MemoryStep } from '@/learning/recall/memoryTier'
import { SubtitlePanel } from '@/playback/subtitles/SubtitlePanel'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { CourseAction } from '@/ui/CourseActionButton'
import { COURSE_FEEDBACK } from '@/ui/courseFeedback'
import { InlineNotice } from '@/ui/notices/notices'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useGoesOnHere } from '@/ui/useGoesOnHere'
import { formatMemoryOutcomeInline, TABULAR_FIGURES } from '../ladder/ladderTexts'
import { DOCK_INSETS } from './dockInsets'
import type { RecallPartProps } from './useRecallPage'

const { revealedTopPad, revealedGap, undoMinWidth } = MEMORY_LADDER_MOTION
const CHEVRON_SIZE = 12
/** On a small phone the panel reaches into the picture, or two lines and those of their translation wouldn't fit. */
const LEAST_HEIGHT = 256
const MEDIA_NOTICE_HEIGHT = 96

/** The answer side: what the judgement does to the word, the whole sentence, and the way on. */
export function RevealedPanel({ page, view }: RecallPartProps) {
  useTranslation()
  const panel = useGoesOnHere(view.canUndo)
  return (
    <View
      ref={panel}
      testID="recall-revealed"
      className={cn('absolute inset-x-0 bottom-0', tintOf(view))}
      style={[
        DOCK_INSETS,
        {
          height: UNDER_VIDEO_BAND,
          minHeight: LEAST_HEIGHT + (page.mediaError ? MEDIA_NOTICE_HEIGHT : 0),
          paddingTop: revealedTopPad,
          gap: revealedGap,
        },
      ]}
    >
      <View className="min-h-5 flex-row items-center justify-between gap-2">
        {view.isExtra ? <ExampleRow /> : <OutcomeRow step={view.step} />}
      </View>
      <SubtitlePanel
        transcript={view.transcript}
        mode="bilingual"
        autoFit
        transparentSurface
        showTargets
        selectedKey={page.subtitleSelectedKey}
        focusedKey={page.subtitleFocusedKey}
        onSelect={page.onSubtitleSelect}
        onFrameChange={page.onSubtitleFrameChange}
      />
      {!!page.mediaError && <InlineNotice action={view.retryMedia}>{page.mediaError}</InlineNotice>}
      <View className="flex-row gap-3">
        {view.canUndo && <UndoButton disabled={view.disabled} onPress={view.undo} />}
        <View className="flex-1">
          <CourseAction
            label={page.nextLabel ?? t('下一题')}
            tone={view.judgement === false ? 'incorrect' : 'correct'}
            disabled={view.disabled}
            onPress={view.next}
          />
        </View>
      </View>
    </View>
  )
}

function tintOf({ isExtra, judgement }: RecallPartProps['view']): string {
  if (isExtra || judgement === undefined) return 'bg-sheet'
  return judgement ? 'bg-known-soft' : 'bg-danger-soft'
}

function OutcomeRow({ step }: { step: MemoryStep | null }) {
  const { index, total, selectIndex } = useHorizontalBrowse()
  const outcome = step && formatMemoryOutcomeInline(step)
  return (
    <>
      <Text
        typography="caption"
        weight="bold"
        numberOfLines={1}
        aria-live="polite"
        className={cn('flex-1', outcome?.toneClass)}
        style={TABULAR_FIGURES}
      >
        {outcome?.text}
      </Text>
      {total > 1 && (
        <RowLink label={t('右滑看同词更多例句')} onPress={() => selectIndex?.(1)}>
          <Caption>{exampleCount(index, total)}</Caption>
          <Chevron name="nav.chevron-right" />
        </RowLink>
      )}
    </>
  )
}

function ExampleRow() {
  const { index, total, selectIndex } = useHorizontalBrowse()
  return (
    <>
      <RowLink
        label={t('回到原题')}
        className="rounded-full bg-fill py-0.5 pr-2.5 pl-1.5"
        onPress={() => selectIndex?.(0)}
      >
        <Chevron name="nav.chevron-left" />
        <Caption>{t('原题')}</Caption>
      </RowLink>
      <Caption>{exampleCount(index, total)}</Caption>
      <Text typography="caption" className="text-ink-tertiary">
        {t('补充例句')}
      </Text>
    </>
  )
}

const exampleCount = (index: number, total: number) =>
  t('同词例句 {{current}}/{{total}}', { current: index + 1, total })

type RowLinkProps = { label: string; className?: string; onPress: () => void; children: ReactNode }

const RowLink = ({ label, className, onPress, children }: RowLinkProps) => (
  <Pressable
    role="button"
    aria-label={label}
    hitSlop={12}
    onPress={onPress}
    className={cn('flex-row items-center gap-0.5', className)}
    style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
  >
    {children}
  </Pressable>
)

const Caption = ({ children }: { children: string }) => (
  <Text typography="caption" weight="medium" className="text-ink-secondary" style={TABULAR_FIGURES}>
    {children}
  </Text>
)

const Chevron = ({ name }: { name: 'nav.chevron-left' | 'nav.chevron-right' }) => (
  <BrandIcon name={name} size={CHEVRON_SIZE} className="text-ink-secondary" aria-hidden />
)

const UndoButton = ({ disabled, onPress }: { disabled: boolean; onPress: () => void }) => (
  <Pressable
    role="button"
    aria-label={t('其实记错了')}
    aria-disabled={disabled}
    disabled={disabled}
    onPress={onPress}
    className="items-center justify-center border border-card-rim bg-sheet px-4"
    style={({ pressed }) => ({
      height: COURSE_FEEDBACK.buttonHeight,
      borderRadius: COURSE_FEEDBACK.buttonRadius,
      minWidth: undoMinWidth,
      opacity: pressOpacity({ pressed, disabled }),
    })}
  >
    <Text typography="detail" weight="semibold" className="text-ink-secondary">
      {t('记错了')}
    </Text>
  </Pressable>
)
