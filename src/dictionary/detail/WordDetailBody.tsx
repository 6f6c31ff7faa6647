import { useRef, type ComponentRef, type ReactNode } from 'react'
import { Pressable, ScrollView, View } from 'react-native'
import type { DictionaryTerm } from '@/dictionary/store/dictionaryEntry'
import { t } from '@/i18n/translator'
import { FieldError } from '@/ui/notices/notices'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { WordDetailExtensions } from './WordDetailExtensions'
import {
  entryOf,
  extensionSections,
  type WordDetailState,
  type WordSection,
} from './WordDetailState'
import { WordSenses, WordSensesSkeleton } from './WordSenses'

export type WordDetailBodyProps = {
  word: { reading: string }
  state: WordDetailState
  error?: string | null
  meaningsExpanded: boolean
  extensionTab: WordSection | null
  /** The button that leads to clips of the word. */
  playAction?: ReactNode
  onExpandMeanings: () => void
  onExtensionTab: (section: WordSection) => void
  onRelatedWord: (term: DictionaryTerm) => void
  onRetry: () => void
}

const sectionTitle = (section: WordSection) =>
  ({ senses: t('释义'), related: t('关联词'), phrases: t('词组') })[section]

/** The sections of an entry, one under the other, and the tabs that scroll to them. */
export function WordDetailBody(props: WordDetailBodyProps) {
  const { state, error, playAction } = props
  const entry = entryOf(state)
  const extensions = entry?.extensions
  const sections = extensionSections(entry)
  const still = useReducedMotion({ assumed: false })
  const scroll = useRef<ComponentRef<typeof ScrollView>>(null)
  const blocks = useRef<Partial<Record<WordSection, ComponentRef<typeof View> | null>>>({})

  const goTo = (section: WordSection) => {
    props.onExtensionTab(section)
    // Measured now: a browser doesn't report that a section has moved when more senses were shown.
    scroll.current?.scrollTo({ y: blocks.current[section]?.offsetTop ?? 0, animated: !still })
  }

  return (
    <>
      {state.status === 'loading' && (
        <View
          aria-hidden
          testID="word-detail-sections"
          className="h-11 flex-row items-center gap-6 px-5"
        >
          <Skeleton className="h-4 w-12" />
          <Skeleton className="h-4 w-12" />
        </View>
      )}
      {sections.length > 0 && (
        <SectionTabs
          sections={['senses', ...sections]}
          selected={props.extensionTab ?? 'senses'}
          onSelect={goTo}
        />
      )}
      <ScrollView
        ref={scroll}
        testID="word-detail-scroll"
        keyboardShouldPersistTaps="handled"
        className="border-t border-rule"
        contentContainerClassName="px-5 pb-6"
      >
        {error ? <FieldError className="pt-4">{error}</FieldError> : null}
        <View className="gap-2 pt-4">
          {state.status === 'loading' ? (
            <WordSensesSkeleton />
          ) : (
            <>
              <SectionHeading section="senses" />
              <WordSenses
                {...props}
                state={state}
                headlineReading={entry?.reading ?? props.word.reading}
              />
            </>
          )}
        </View>
        {extensions &&
          sections.map((section) => (
            <View
              key={section}
              ref={(block) => void (blocks.current[section] = block)}
              className="gap-2 pt-4"
            >
              <SectionHeading section={section} />
              <WordDetailExtensions {...{ extensions, section }} onWord={props.onRelatedWord} />
            </View>
          ))}
        {playAction ? (
          <View className="mt-4 flex-row items-center gap-3 rounded-group bg-fill pr-1.5 pl-4">
            <Text typography="body" weight="medium" className="flex-1 py-3.5">
              {t('挖掘更多相关 Clip')}
            </Text>
            {playAction}
          </View>
        ) : null}
      </ScrollView>
    </>
  )
}

function SectionHeading({ section }: { section: WordSection }) {
  return (
    <Text
      role="heading"
      aria-level={2}
      typography="detail"
      weight="semibold"
      className="text-ink-secondary"
    >
      {sectionTitle(section)}
    </Text>
  )
}

type SectionTabsProps = {
  sections: readonly WordSection[]
  selected: WordSection
  onSelect: (section: WordSection) => void
}

function SectionTabs({ sections, selected, onSelect }: SectionTabsProps) {
  return (
    <View role="tablist" testID="word-detail-sections" className="flex-row gap-6 px-5">
      {sections.map((section) => (
        <Pressable
          key={section}
          role="tab"
          aria-selected={section === selected}
          onPress={() => onSelect(section)}
          className="h-11 justify-center"
        >
          <Text
            typography="body"
            weight={section === selected ? 'semibold' : 'regular'}
            className={section === selected ? 'text-action-text' : 'text-ink-tertiary'}
          >
            {sectionTitle(section)}
          </Text>
          {section === selected && (
            <View className="absolute inset-x-0 bottom-0 h-0.5 rounded-full bg-action" />
          )}
        </Pressable>
      ))}
    </View>
  )
}
