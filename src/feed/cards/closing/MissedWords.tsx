import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { RecallRoundResult } from '../RecallMilestoneCompletion'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'

const { iconSize, typography } = nativeVisualTokens
const JAPANESE = { fontFamily: typography.japaneseSubtitle }

/** The words that were missed in a round, folded away until the learner asks. */
export function MissedWords(props: { words: readonly RecallRoundResult[]; onToggle: () => void }) {
  const { words, onToggle } = props
  const [isOpen, setOpen] = useState(false)
  const count = words.length
  const unlisted = count - LAYOUT.mistakePreviewLimit
  return (
    <>
      <Pressable
        testID="recall-milestone-mistakes-toggle"
        role="button"
        aria-label={t('查看本轮待巩固的 {{count}} 个词', { count })}
        aria-expanded={isOpen}
        hitSlop={12}
        onPress={() => {
          setOpen(!isOpen)
          onToggle()
        }}
        className="flex-row items-center gap-1"
        style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
      >
        <Text typography="footnote" className="flex-1 text-ink-secondary">
          {t('本轮待巩固 · {{count}} 词', { count })}
        </Text>
        <Text typography="footnote" weight="medium" className="text-ink-tertiary">
          {t(isOpen ? '收起' : '查看')}
        </Text>
        <BrandIcon
          name={isOpen ? 'nav.chevron-up' : 'nav.chevron-down'}
          size={iconSize.whisperIcon}
          className="text-ink-tertiary"
          aria-hidden
        />
      </Pressable>
      {isOpen &&
        words.slice(0, LAYOUT.mistakePreviewLimit).map(({ word, reading, meaning }, index) => (
          <View key={index} className="flex-row items-baseline gap-2">
            <Text typography="body" language="ja" style={[JAPANESE, { fontWeight: '700' }]}>
              {word}
            </Text>
            <Text typography="caption" language="ja" className="text-ink-tertiary" style={JAPANESE}>
              {reading}
            </Text>
            <Text typography="footnote" className="flex-1 text-right text-ink-secondary">
              {meaning}
            </Text>
          </View>
        ))}
      {isOpen && unlisted > 0 && (
        <Text typography="caption" className="text-center text-ink-tertiary">
          {t('另有 {{count}} 词已安排在下轮优先复习', { count: unlisted })}
        </Text>
      )}
    </>
  )
}
