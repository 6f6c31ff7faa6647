import { t, useTranslation, type TextVariables, type SourceText } from '@/i18n/translator'
import { Text, type TextProps } from '@/ui/Text'

type LocalizedTextProps = TextProps & { message: SourceText; values?: TextVariables }

/** A translated text, with the letter spacing of its language. */
export function LocalizedText({ message, values, ...text }: LocalizedTextProps) {
  const { language } = useTranslation()
  return (
    <Text {...text} language={language}>
      {t(message, values)}
    </Text>
  )
}
