import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import type { BrandIconName, BrandIconProps } from '@/ui/BrandIcon'
import { Hairline } from '@/ui/Hairline'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

type ClipActionSheetRowProps = {
  label: string
  description?: string
  icon?: BrandIconName
  iconWeight?: BrandIconProps['weight']
  iconClassName?: string
  /** Drawn in place of the icon. It may be larger. */
  iconContent?: ReactNode
  chevron?: boolean
  destructive?: boolean
  /** These two are for screen readers only. */
  selected?: boolean
  busy?: boolean
  disabled?: boolean
  /** Without it the row only informs. */
  onPress?: () => void
}

const { inset, blockInset, iconGap, iconSize } = nativeVisualTokens.clipActionSheet.row
const ROW = {
  flexDirection: 'row',
  alignItems: 'center',
  gap: iconGap,
  paddingHorizontal: inset,
  paddingVertical: blockInset,
} as const

export function ClipActionSheetRow(props: ClipActionSheetRowProps) {
  const { label, description, selected, busy, disabled = false, onPress } = props
  return (
    <View>
      {onPress ? (
        <Pressable
          role="button"
          aria-label={label}
          aria-disabled={disabled}
          aria-busy={busy}
          {...(selected !== undefined && toggledState(selected))}
          disabled={disabled}
          onPress={onPress}
          className="web:-outline-offset-2"
          style={({ pressed }) => [ROW, { opacity: pressOpacity({ pressed, disabled }) }]}
        >
          <RowContent {...props} />
        </Pressable>
      ) : (
        <View accessible aria-label={description ? `${label}, ${description}` : label} style={ROW}>
          <RowContent {...props} />
        </View>
      )}
      <Hairline className="mx-4" />
    </View>
  )
}

function RowContent(props: ClipActionSheetRowProps) {
  const { label, description, icon, iconContent, chevron = true, destructive, onPress } = props
  return (
    <>
      {iconContent ? (
        <View className="items-center justify-center" style={{ width: iconSize, height: iconSize }}>
          {iconContent}
        </View>
      ) : (
        icon && (
          <BrandIcon
            name={icon}
            weight={props.iconWeight}
            size={iconSize}
            className={props.iconClassName ?? (destructive ? 'text-danger' : 'text-ink')}
            aria-hidden
          />
        )
      )}
      <View className="flex-1">
        <Text typography="body" className={destructive ? 'text-danger-text' : 'text-ink'}>
          {label}
        </Text>
        {description !== undefined && (
          <Text typography="detail" className="text-muted">
            {description}
          </Text>
        )}
      </View>
      {chevron && onPress && <BrandIcon name="nav.chevron-right" size={iconSize} aria-hidden />}
    </>
  )
}
