import { View } from 'react-native'
import { Chip } from '@/ui/Chip'
import { Text } from '@/ui/Text'
import { joinParts } from '../controls/joinParts'

type LinkedWord = { headword?: string; surface?: string; primaryGloss?: string }

type WordChipsProps<Word> = {
  words: readonly Word[]
  className?: string
  onOpen: (word: Word) => void
}

/** Words with their meanings. A press opens one. */
export function WordChips<Word extends LinkedWord>({
  words,
  className,
  onOpen,
}: WordChipsProps<Word>) {
  return (
    <View className="flex-row flex-wrap gap-x-2">
      {words.map((word, index) => (
        <Chip
          key={index}
          label={joinParts([word.headword ?? word.surface, word.primaryGloss])}
          unselectedClassName={className}
          onPress={() => onOpen(word)}
        >
          <Text typography="detail" weight="medium" language="ja" className="text-ink-tertiary">
            {word.headword ?? word.surface}
          </Text>
          {word.primaryGloss && ` · ${word.primaryGloss}`}
        </Chip>
      ))}
    </View>
  )
}
