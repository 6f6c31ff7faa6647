/*
 * Stacks an optional caption, a bold heading and a description, all taken as finished strings from
 * the caller. Only the caption can be left out, and an empty string still draws its line, because
 * the check is against undefined alone.
 */
import { View } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import { Text } from './Text'

/** Opens one step of several. */
export function StepHeader({
  step,
  title,
  description,
}: {
  step?: string
  title: string
  description: string
}) {
  useTranslation()
  return (
    <View className="gap-2 pt-3 pb-6">
      {step !== undefined && (
        <Text typography="caption" weight="medium" className="text-ink-tertiary">
          {step}
        </Text>
      )}
      <Text typography="heading" weight="bold" role="heading" className="shrink wrap-break-word">
        {title}
      </Text>
      <Text typography="label" className="text-ink-tertiary">
        {description}
      </Text>
    </View>
  )
}
