/*
 * Renders the rows at the foot of a word card: opening the first entry, playing from the word, and
 * one row for each further entry. The callbacks that are given decide which rows appear and
 * whether the first two share a line. If neither of those two is possible, nothing is rendered.
 */
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import type { WordLookupEntry } from '@/dictionary/store/WordLookupResult'
import { t } from '@/i18n/translator'
import type { SubtitleSelection } from '@/playback/subtitles/subtitleSelection'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const ICON_SIZE = nativeVisualTokens.iconSize.micro

export type WordEntryActions = {
  onOpenDictionary?: (identityId: string) => void
  /** Names the way to the full entry, and offers it even before an entry is loaded. */
  dictionaryFallbackLabel?: string
  onPlayFromWord?: () => void
}

type WordEntryRowsProps = WordEntryActions & {
  selection: SubtitleSelection
  entries: readonly WordLookupEntry[]
}

/** The ways on from a card: to the full entries, and to the word's place in the video. */
export function WordEntryRows({ selection, entries, ...actions }: WordEntryRowsProps) {
  const { onOpenDictionary, dictionaryFallbackLabel, onPlayFromWord } = actions
  const [first, ...others] = entries
  // Opening needs a loaded entry or a fallback label. Before an entry is loaded the callback
  // receives the selection's key, so it has to cope with an id that comes from no entry.
  const openFirst =
    onOpenDictionary && (first || dictionaryFallbackLabel)
      ? () => onOpenDictionary(first?.identityId ?? selection.key)
      : undefined
  // This hides no further entries: they exist only beside a first one, which together with
  // `onOpenDictionary` sets `openFirst`.
  if (!openFirst && !onPlayFromWord) return null
  // The headword is named only for a single entry that differs from the tapped text. A tapped 食べ
  // with the one entry 食べる is labelled 查看完整词条 · 食べる; with two entries, or an equal headword, the
  // general label stays.
  const isNamed = first && others.length === 0 && first.headword !== selection.literal
  const label = isNamed ? entryLabel(first) : (dictionaryFallbackLabel ?? t('查看完整词条'))

  // Beside the play row there is room for a short text only, so the row shows 完整词条 while its
  // accessible label keeps the longer wording. Alone, the row fills the width and adds a caption.
  return (
    <View className="border-t border-rule">
      <View className="flex-row justify-between gap-3">
        {onPlayFromWord && (
          <Row label={t('从此处播放')} onPress={onPlayFromWord}>
            <BrandIcon aria-hidden name="media.play" size={ICON_SIZE} className="text-action" />
            <RowText>{t('从此处播放')}</RowText>
          </Row>
        )}
        {openFirst && onPlayFromWord && (
          <Row label={label} onPress={openFirst} leadsOn>
            <RowText>{t('完整词条')}</RowText>
          </Row>
        )}
        {openFirst && !onPlayFromWord && (
          <View className="flex-1">
            <Row label={label} onPress={openFirst} leadsOn>
              {/* Where both don't fit, the caption takes a second line: the word is never cut. */}
              <View className="flex-1 flex-row flex-wrap items-center justify-between gap-x-3 py-1.5">
                {isNamed ? <EntryText {...first} /> : <RowText>{label}</RowText>}
                <Text typography="caption" className="text-ink-tertiary">
                  {t('释义 · 原声例句')}
                </Text>
              </View>
            </Row>
          </View>
        )}
      </View>
      {onOpenDictionary &&
        others.map((entry) => (
          <Row
            key={entry.identityId}
            label={entryLabel(entry)}
            onPress={() => onOpenDictionary(entry.identityId)}
            leadsOn
          >
            <View className="flex-1">
              <EntryText {...entry} />
            </View>
          </Row>
        ))}
    </View>
  )
}

/**
 * Change this together with `EntryText`, or the spoken label and the visible text drift apart.
 */
const entryLabel = ({ headword }: WordLookupEntry) => `${t('查看完整词条')} · ${headword}`

/**
 * `leadsOn` adds the chevron, which marks the rows that open an entry.
 */
type RowProps = { label: string; leadsOn?: boolean; onPress: () => void; children: ReactNode }

/**
 * The wrapped handler keeps the press event from reaching `onPress`, so callbacks run without an
 * argument.
 */
function Row({ label, leadsOn = false, onPress, children }: RowProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => onPress()}
      className="min-h-11 flex-row items-center gap-1.5"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      {children}
      {leadsOn && (
        <BrandIcon
          aria-hidden
          name="nav.chevron-right"
          size={ICON_SIZE}
          className="text-ink-tertiary"
        />
      )}
    </Pressable>
  )
}

/** The same as the label, with the Japanese shapes of the word's characters. */
const EntryText = ({ headword }: WordLookupEntry) => (
  <RowText>
    {t('查看完整词条')}
    {' · '}
    <Text typography="detail" weight="medium" language="ja">
      {headword}
    </Text>
  </RowText>
)

/**
 * Holds its text to one line.
 */
function RowText({ children }: { children: ReactNode }) {
  return (
    <Text typography="detail" weight="medium" numberOfLines={1}>
      {children}
    </Text>
  )
}
