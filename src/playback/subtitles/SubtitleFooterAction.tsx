import { Pressable } from 'react-native'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { iconSize, mediaSideAction } = nativeVisualTokens

type SubtitleFooterActionProps = {
  icon: BrandIconName
  label: string
  secondary?: boolean
  className: string
  onPress: () => void
}

export function SubtitleFooterAction(props: SubtitleFooterActionProps) {
  const { icon, label, onPress } = props
  const color = props.secondary ? 'text-ink-secondary' : 'text-action-text'
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => onPress()}
      hitSlop={mediaSideAction.hitSlop}
      className={cn('flex-row items-center justify-center gap-1', props.className)}
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <BrandIcon name={icon} weight="bold" size={iconSize.expandTrigger} className={color} />
      <Text typography="footnote" weight="semibold" numberOfLines={1} className={color}>
        {label}
      </Text>
    </Pressable>
  )
}
