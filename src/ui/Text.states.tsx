/*
 * Supplies sample renderings of Text: one line for each typography, one for each weight, and a row
 * that sets the same characters under three language tags, where only the glyph forms may differ.
 */
import { View } from 'react-native'
import { useInterfaceLanguage } from '@/i18n/translator'
import type { ComponentStates } from './gallery/componentStates'
import { Text } from './Text'
import type { TextWeight, Typography } from './Text'

/**
 * Listed by hand. The array's type rejects a wrong name but not a missing one, so a new typography
 * has to be added here to be shown.
 */
const TYPOGRAPHIES: Typography[] = [
  'display',
  'heading',
  'subheading',
  'title',
  'label',
  'prose',
  'body',
  'detail',
  'footnote',
  'caption',
  'micro',
]
const WEIGHTS: TextWeight[] = ['regular', 'medium', 'semibold', 'bold']

function Sample({ typography, weight }: { typography?: Typography; weight?: TextWeight }) {
  const language = useInterfaceLanguage()
  // An interface in 'en' or 'zh-Hant' finds its own sample. Any other language misses the table
  // and falls back to the simplified Chinese one.
  const sample = { en: 'Learn from clips', 'zh-Hant': '看短片學日語' }[language] ?? '看短片学日语'
  return (
    <Text typography={typography} weight={weight} language={language}>
      {sample} 123
    </Text>
  )
}

export const textStates: ComponentStates = {
  name: 'Text',
  states: {
    typographies: () =>
      TYPOGRAPHIES.map((typography) => <Sample key={typography} typography={typography} />),
    weights: () => WEIGHTS.map((weight) => <Sample key={weight} weight={weight} />),
    'the same characters in Japanese and Chinese': () => (
      <View className="flex-row gap-4">
        <Text typography="heading" language="ja">
          直骨角海
        </Text>
        <Text typography="heading" language="zh-CN">
          直骨角海
        </Text>
        <Text typography="heading" language="zh-Hant">
          直骨角海
        </Text>
      </View>
    ),
  },
}
