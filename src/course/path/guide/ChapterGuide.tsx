/*
 * Lays out the guide page from props alone: the chapter's heading, its key phrases, a sound error
 * if there is one, and a card with a row for each node. Data and playback come from the caller,
 * and presses go back through `onPlay`, `onToggle` and `onRetryLesson`. The scroll hook hands out
 * props for the page, for the list and for the one row that matches `initialNodeId`.
 */
import type { ReactNode } from 'react'
import { ScrollView, View, type ViewProps } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { cn } from '@/ui/classNames'
import { FieldError } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { Text } from '@/ui/Text'
import { SquareArtwork } from '../artwork/SquareArtwork'
import { CHAPTER_GUIDE_LAYOUT } from '../coursePathLayout'
import type { ChapterGuideProps, GuideLessonState } from './ChapterGuideProps'
import { GuideNodeRow } from './GuideNodeRow'
import { LessonNotice } from './LessonNotice'
import { Phrase } from './Phrase'
import { useInitialScroll } from './useInitialScroll'

/** What a chapter teaches, to read and to hear before its lessons are taken. */
export function ChapterGuide(props: ChapterGuideProps) {
  useTranslation()
  const { samples, nodes, artwork, initialNodeId, onToggle, onClose } = props
  const scroll = useInitialScroll()
  return (
    <SettingsPage
      title={t('本章学什么')}
      backLabel={t('返回学习路径')}
      onBack={onClose}
      scroll={false}
    >
      <ScrollView
        {...scroll.pageProps}
        className="flex-1"
        showsVerticalScrollIndicator={false}
        contentContainerClassName="w-full gap-3 self-center px-page pt-2 pb-8"
        contentContainerStyle={{ maxWidth: CHAPTER_GUIDE_LAYOUT.pageWidth }}
      >
        <View className="flex-row items-center gap-3">
          <View className="flex-1 gap-1">
            <Text typography="detail" className="text-ink-secondary">
              {props.eyebrow}
            </Text>
            <Text typography="heading" weight="bold" role="heading">
              {props.title}
            </Text>
          </View>
          {artwork !== undefined && (
            <SquareArtwork source={artwork} size={CHAPTER_GUIDE_LAYOUT.artworkSize} />
          )}
        </View>
        {samples.length > 0 && (
          <>
            <Heading>{t('重点词句')}</Heading>
            <Card className="gap-3 p-3">
              <KeyPhrases {...props} />
            </Card>
          </>
        )}
        {props.audioError && <FieldError>{t('发音暂不可用，请重试')}</FieldError>}
        <Heading>{t('本章小节')}</Heading>
        <Card {...scroll.listProps}>
          {nodes.map((node, index) => (
            <View
              key={node.id}
              {...(node.id === initialNodeId && scroll.rowProps)}
              className={cn(index > 0 && 'border-t border-rule')}
            >
              <GuideNodeRow
                node={node}
                playback={props}
                onRetryLesson={props.onRetryLesson}
                onToggle={() => {
                  // The scroll hook is told before the node is toggled, so it hears of the press
                  // before the rows change height.
                  scroll.release()
                  onToggle(node.id)
                }}
              />
            </View>
          ))}
        </Card>
      </ScrollView>
    </SettingsPage>
  )
}

/** The first phrase of each sample, or else why there is none. */
function KeyPhrases({ samples, onRetryLesson, ...playback }: ChapterGuideProps) {
  // Samples that aren't ready, or are ready without a phrase, drop out here. The `sample/` prefix
  // keeps these keys apart from those in the node rows, so a phrase that stands in both places
  // shows as playing only where it was pressed.
  const phrases = samples.flatMap(({ id, state }) => {
    const target = state.kind === 'ready' ? state.targets[0] : undefined
    return target ? [{ key: `sample/${id}/0`, target }] : []
  })
  // One phrase is enough to hide the notices: samples that are still loading or have failed then
  // go unmentioned in this card.
  if (phrases.length > 0) {
    return phrases.map(({ key, target }) => (
      <Phrase key={key} phraseKey={key} target={target} playback={playback} />
    ))
  }
  const first = (kind: GuideLessonState['kind']) => samples.find(({ state }) => state.kind === kind)
  // Loading comes before an error, so a failure isn't shown while another sample may still bring a
  // phrase. With the states error and loading the notice says loading; with pending and error it
  // shows the error, and retry asks for that failed lesson. If neither is found, the first sample
  // speaks for the rest.
  const sample = first('loading') ?? first('error') ?? samples[0]
  return (
    sample && <LessonNotice kind={sample.state.kind} onRetry={() => onRetryLesson(sample.id)} />
  )
}

/**
 * Level 2 puts these headings below the chapter title for screen readers.
 */
function Heading({ children }: { children: ReactNode }) {
  return (
    <Text typography="title" weight="bold" role="heading" aria-level={2} className="mt-3">
      {children}
    </Text>
  )
}

/**
 * Passes on whatever else it is given, which the node list needs for the scroll hook's props.
 * `className` is taken out first, so that it adds to the card's look and doesn't replace it.
 */
function Card({ className, ...view }: ViewProps) {
  return (
    <View
      {...view}
      className={cn(
        'overflow-hidden rounded-group border-[0.5px] border-card-rim bg-canvas shadow-card',
        className,
      )}
    />
  )
}
