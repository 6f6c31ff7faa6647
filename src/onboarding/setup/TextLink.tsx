import { Pressable } from 'react-native'
import type { PressableProps } from 'react-native'
import { Text } from '@/ui/Text'

type Props = { label: string } & Pick<PressableProps, 'testID' | 'onPress' | 'onPressIn'>

/** The quiet choice under a screen's main button. */
export function TextLink({ label, ...press }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      className="min-h-11 items-center justify-center rounded-group active:bg-fill"
      {...press}
    >
      <Text typography="detail" weight="medium" className="text-ink-secondary">
        {label}
      </Text>
    </Pressable>
  )
}
