/*
 * Shows what a daily number of words comes to in 30 days, next to a character that changes with
 * the pace. The total and the remark come from the option with the same number of words, while the
 * picture is chosen here.
 */
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import type { DailyWords } from '@/onboarding/answers/magicAnswers'
import { getPaceOptions } from '@/onboarding/answers/options'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { Text } from '@/ui/Text'
import { Capybara, Flame } from './artwork'
import { StageCard } from './StageCard'

type Props = { words: DailyWords; locale: string; reactKey: number }

/**
 * 5 has no entry because that pace shows the capybara. The check for 5 in the markup also narrows
 * the type, without which `MOODS[words]` would not compile.
 */
const MOODS = { 10: 'wave', 15: 'tablet', 20: 'allin' } as const

export function PaceCharacterStage({ words, locale, reactKey }: Props) {
  const options = getPaceOptions(locale)
  // Without a match the texts are those of the second option, though the picture still follows
  // `words`.
  const { thirtyDayWords, foxQuip } = options.find((option) => option.words === words) ?? options[1]
  // The flame joins at 20 words only. It is placed absolutely, so the fox stays centred with or
  // without it.
  return (
    <StageCard height={116} testID="magic-pace-stage" className="flex-row items-center gap-3 px-4">
      <View className="size-22 items-center justify-center">
        {words === 5 ? (
          <Capybara style={{ width: 84, height: 76 }} />
        ) : (
          <OnboardingFox mood={MOODS[words]} size={86} reactKey={reactKey} />
        )}
        {words === 20 && (
          <Flame style={{ position: 'absolute', top: -4, right: -8, width: 32, height: 32 }} />
        )}
      </View>
      <View className="flex-1 gap-1">
        <View className="flex-row items-baseline gap-1.5">
          <Text typography="title" weight="bold" className="text-action">
            {thirtyDayWords}
          </Text>
          <Text typography="caption" weight="semibold" className="text-ink-secondary">
            {pickCopy(locale, 'words in 30 days', '个词 / 30 天')}
          </Text>
        </View>
        <Text typography="detail" weight="semibold" numberOfLines={3}>
          {foxQuip}
        </Text>
      </View>
    </StageCard>
  )
}
