import { View } from 'react-native'
import { cn } from '@/ui/classNames'
import { SpeakButton } from '@/ui/SpeakButton'
import { Text } from '@/ui/Text'
import type { AiExpression, AiLinkedToken, AiTerm } from './searchResults'
import { WordChips } from './WordChips'

type AiCardProps<Card> = {
  card: Card
  /** What the card lies on. */
  surface?: 'sheet' | 'canvas'
  /** The text that is being said, and the one whose sound is being fetched. */
  speakingText?: string | null
  loadingText?: string | null
  onSpeakText: (text: string, reading?: string, pitchAccent?: string) => void
  onOpenToken: (token: AiLinkedToken) => void
}

export function AiTermCard({ card, ...props }: AiCardProps<AiTerm>) {
  return <AiCard {...props} card={{ ...card, form: card.headword }} />
}

export function AiExpressionCard({ card, ...props }: AiCardProps<AiExpression>) {
  return <AiCard {...props} card={{ ...card, form: card.expression }} />
}

function AiCard({
  card: { form, pitchAccent, coreTerms, ...card },
  surface = 'sheet',
  speakingText,
  loadingText,
  onSpeakText,
  onOpenToken,
}: AiCardProps<Omit<AiTerm, 'headword'> & { form: string }>) {
  const reading = card.reading?.trim() || undefined
  return (
    <View className={cn('gap-1 rounded-2xl p-3', surface === 'sheet' ? 'bg-canvas' : 'bg-sheet')}>
      <View className="flex-row items-center gap-2">
        <View className="flex-1">
          <Text typography="title" weight="bold" language="ja" selectable>
            {form}
          </Text>
          {reading && reading !== form && (
            <Text typography="detail" language="ja" className="text-ink-secondary">
              {reading}
            </Text>
          )}
        </View>
        <SpeakButton
          word={form}
          playing={speakingText === form}
          loading={loadingText === form}
          onPress={() => onSpeakText(form, reading, pitchAccent)}
        />
      </View>
      {coreTerms.length > 0 && <WordChips words={coreTerms} onOpen={onOpenToken} />}
    </View>
  )
}
