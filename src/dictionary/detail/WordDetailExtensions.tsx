/*
 * Draws what follows the senses of a word: groups of related words or example phrases, as
 * `section` says. Related words become rows with a chevron, while a phrase is cut by
 * `phraseSegments` into words that can be pressed and selectable text between them. Both kinds of
 * button take their props from `termButton`, so a press hands the whole term to `onWord`, and the
 * caller decides where that leads. Nothing here holds state.
 */
import { Pressable, View } from 'react-native'
import type {
  DictionaryExtensions,
  DictionaryPhrase,
  DictionaryTerm,
  RelatedWordGroup,
} from '@/dictionary/store/dictionaryEntry'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { phraseSegments } from './phraseSegments'
import type { WordSection } from './WordDetailState'

type OnWord = { onWord: (term: DictionaryTerm) => void }

type WordDetailExtensionsProps = OnWord & { extensions: DictionaryExtensions; section: WordSection }

export function WordDetailExtensions({ extensions, section, onWord }: WordDetailExtensionsProps) {
  // Only 'related' is tested for, so every other section, 'senses' included, ends at the phrases
  // below. The caller should pass one of the sections that `extensionSections` gives.
  if (section === 'related') {
    // A group without words is skipped, so that no title stands over an empty list.
    return (
      <View testID="word-detail-related" className="gap-3">
        {extensions.related.map(
          (group, index) =>
            group.words.length > 0 && <RelatedGroup key={index} {...group} onWord={onWord} />,
        )}
      </View>
    )
  }
  return (
    <View testID="word-detail-phrases" className="gap-3">
      {extensions.phrases.map((phrase, index) => (
        <Phrase key={index} {...phrase} onWord={onWord} />
      ))}
    </View>
  )
}

/**
 * A reading is drawn only where it adds something: 召し上がる gets めしあがる beside it, while a term whose
 * reading equals its text shows the text once. A missing meaning leaves out its line.
 */
function RelatedGroup({ kind, words, onWord }: RelatedWordGroup & OnWord) {
  // `kind` picks the title by key, so a new kind of group needs an entry here.
  const titles = { synonym: t('近义词'), antonym: t('反义词'), related: t('拓展词') }
  return (
    <View>
      <Text typography="caption" weight="medium" className="text-ink-tertiary">
        {titles[kind]}
      </Text>
      {words.map((term, index) => (
        <Pressable
          key={index}
          {...termButton(term, onWord)}
          className={cn(
            'min-h-12 flex-row items-center gap-2 py-2',
            index > 0 && 'border-t border-rule',
          )}
        >
          <View className="flex-1 gap-0.5">
            <View className="flex-row flex-wrap items-baseline gap-x-2">
              <Text typography="label" weight="semibold" language="ja">
                {term.text}
              </Text>
              {term.reading && term.reading !== term.text ? (
                <Text typography="footnote" language="ja" className="text-ink-secondary">
                  {term.reading}
                </Text>
              ) : null}
            </View>
            {term.meaning ? (
              <Text typography="detail" className="text-ink-secondary">
                {term.meaning}
              </Text>
            ) : null}
          </View>
          <BrandIcon
            aria-hidden
            name="nav.chevron-right"
            size={nativeVisualTokens.wordDetail.disclosureIconSize}
            className="text-ink-quaternary"
          />
        </Pressable>
      ))}
    </View>
  )
}

/**
 * ご飯を食べる with the terms ご飯 and 食べる comes out as three pieces: ご飯 and 食べる are buttons, and を is
 * plain text between them. The pieces sit in a wrapping row, so a long phrase breaks between
 * pieces.
 */
function Phrase({ text, words, translation, onWord }: DictionaryPhrase & OnWord) {
  return (
    <View>
      <View className="flex-row flex-wrap items-center">
        {phraseSegments(text, words).map(({ text: piece, match }, index) =>
          match ? (
            <Pressable key={index} {...termButton(match, onWord)} className="py-1.5">
              <Text typography="label" weight="medium" language="ja" className="text-action-text">
                {piece}
              </Text>
            </Pressable>
          ) : (
            <Text key={index} selectable typography="label" language="ja" className="py-1.5">
              {piece}
            </Text>
          ),
        )}
      </View>
      {translation ? (
        <Text typography="detail" className="text-ink-secondary">
          {translation}
        </Text>
      ) : null}
    </View>
  )
}

/**
 * Being a const, this can stand below the components that use it only because they call it while
 * rendering, when the module has been evaluated.
 */
const termButton = (term: DictionaryTerm, onWord: OnWord['onWord']) => ({
  role: 'button' as const,
  'aria-label': t('查看词条 {{word}}', { word: term.text }),
  // Wrapped so that `onWord` gets the term and not the press event.
  onPress: () => onWord(term),
  style: ({ pressed }: { pressed: boolean }) => ({ opacity: pressOpacity({ pressed }) }),
})
