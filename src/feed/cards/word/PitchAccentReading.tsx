import { StyleSheet, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { accentedMorae } from './pitchAccent'
import { japaneseType } from './wordCardType'

const READING = japaneseType(nativeVisualTokens.wordFlashcard.reading)
const LINE = 1.5

/** A line over the high morae, and a stroke where the pitch falls. */
export function PitchAccentReading(props: { reading: string; pitchAccent?: string }) {
  useTranslation()
  const { reading, pitchAccent = '' } = props
  const morae = accentedMorae(reading, pitchAccent)
  if (!morae) {
    return (
      <Text {...READING} className="text-center text-ink-secondary">
        {reading}
      </Text>
    )
  }
  return (
    <View
      accessible
      role="img"
      aria-label={`${reading} ${t('音调 {{accent}}', { accent: pitchAccent })}`}
      className="flex-row flex-wrap items-end justify-center"
    >
      {morae.map(({ text, high, drop }, index) => (
        <View
          key={index}
          className="border-ink-secondary/70 pt-[3px]"
          style={[high && styles.high, drop && styles.drop]}
        >
          <Text {...READING} className="text-ink-secondary">
            {text}
          </Text>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  high: { borderTopWidth: LINE },
  drop: { borderRightWidth: LINE, paddingRight: LINE, marginRight: LINE },
})
