import { Text } from '@/ui/Text'
import type { TextProps } from '@/ui/Text'

type TextWithWordProps = Omit<TextProps, 'children' | 'language'> & { text: string; word: string }

/** Where the text names the Japanese word, that has the Japanese shapes of its characters. */
export function TextWithWord({ text, word, ...looks }: TextWithWordProps) {
  const [before, after] = text.split(word)
  const { typography, weight, className } = looks
  return (
    <Text {...looks}>
      {before}
      {after !== undefined && (
        <Text {...{ typography, weight, className }} language="ja">
          {word}
        </Text>
      )}
      {after}
    </Text>
  )
}
