import { View } from 'react-native'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { joinParts } from '../controls/joinParts'

type LinkedWord = { headword?: string; surface?: string; primaryGloss?: string }

type WordChipsProps<Word> = {
  words: readonly Word[]
  className?: string
  onOpen: (word: Word) => void
}

const LOOKS = { typography: 'detail', weight: 'medium' } as const

/** Words with their meanings. A press opens one. */
export function WordChips<Word extends LinkedWord>({
  words,
  className = 'bg-fill',
  onOpen,
}: WordChipsProps<Word>) {
  return (
    <View className="flex-row flex-wrap gap-x-2">
      {words.map((word, index) => (
        <Control
          key={index}
          aria-label={joinParts([word.headword ?? word.surface, word.primaryGloss])}
          onPress={() => onOpen(word)}
          className="rounded-full py-1"
        >
          <View className={cn('h-8 justify-center rounded-full px-2', className)}>
            <View className="mx-1 min-w-8 max-w-52">
              <Text {...LOOKS} numberOfLines={1} className="text-center text-ink-tertiary">
                <Text {...LOOKS} language="ja" className="text-ink-tertiary">
                  {word.headword ?? word.surface}
                </Text>
                {word.primaryGloss && ` · ${word.primaryGloss}`}
              </Text>
            </View>
          </View>
        </Control>
      ))}
    </View>
  )
}
