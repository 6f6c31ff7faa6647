/*
 * Draws one row of a settings list, whose props decide what kind of control it is. The whole row
 * is a single Pressable that carries the role, the name and the checked state, while the icon and
 * the mark at its end are hidden from screen readers. The same props go to the helpers that pick
 * the role, the icon and the mark, so these must agree on which prop wins. The row keeps no state:
 * after a press it looks the same until its parent passes new props.
 */
import { Switch } from 'heroui-native/switch'
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import type { BrandIconName } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

export type SettingsRowProps = {
  label: string
  /** The label's language, if it isn't the interface's. */
  labelLanguage?: string
  description?: ReactNode
  /**
   * Left out only when undefined, like the description: an empty string still takes up its place
   * and the gap before it.
   */
  value?: string
  valueTone?: 'default' | 'highlight' | 'ready'
  onPress?: () => void
  /**
   * A row without onPress takes no presses either, but it isn't marked as disabled, so a plain
   * line of information isn't announced as unavailable.
   */
  disabled?: boolean
  /** Given, on or off, it makes the row a switch. */
  checked?: boolean
  /** Given, yes or no, it makes the row one choice of several. */
  selected?: boolean
  destructive?: boolean
  icon?: BrandIconName
  iconStyle?: 'bold-bare' | 'legacy-beige'
  /**
   * Has no effect on a legacy-beige icon, and its colour gives way to destructive.
   */
  iconTone?: 'neutral' | 'brand' | 'known'
  chevron?: boolean
}

const { settingsCell } = nativeVisualTokens

const VALUES = {
  default: { weight: 'regular', color: 'text-ink-tertiary' },
  highlight: { weight: 'semibold', color: 'text-action-text' },
  ready: { weight: 'semibold', color: 'text-known-text' },
} as const

export function SettingsRow(props: SettingsRowProps) {
  const { label, description, value, valueTone = 'default', onPress, disabled = false } = props
  const { labelLanguage, checked, selected, destructive = false } = props
  return (
    <Pressable
      role={roleOf(props)}
      aria-label={label}
      aria-disabled={disabled}
      aria-checked={checked ?? selected}
      disabled={disabled || !onPress}
      onPress={onPress}
      className="flex-row items-center gap-3 px-cell-inset py-3.5"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
    >
      <RowIcon {...props} />
      <View className="flex-1 gap-cell-description-gap">
        <Text
          typography="label"
          weight="medium"
          language={labelLanguage}
          className={destructive ? 'text-danger' : 'text-ink'}
        >
          {label}
        </Text>
        {description !== undefined && (
          <Text typography="detail" className="text-ink-tertiary">
            {description}
          </Text>
        )}
      </View>
      {value !== undefined && (
        // Around the text: in a browser, one with a limit of lines has its own greatest width.
        <View className="max-w-44">
          <Text
            typography="label"
            weight={VALUES[valueTone].weight}
            numberOfLines={2}
            className={cn('text-right', VALUES[valueTone].color)}
          >
            {value}
          </Text>
        </View>
      )}
      <Accessory {...props} />
    </Pressable>
  )
}

/**
 * Tests checked before selected, as aria-checked and Accessory do, so a row given both is a switch
 * throughout. The comparison with undefined matters: under a test for truth, checked={false} would
 * turn a switch that is off into a button.
 */
function roleOf({ checked, selected, onPress }: SettingsRowProps) {
  if (checked !== undefined) return 'switch'
  if (selected !== undefined) return 'radio'
  return onPress ? 'button' : undefined
}

function RowIcon({ icon, iconStyle, iconTone = 'neutral', destructive }: SettingsRowProps) {
  if (!icon) return null
  // Returns before tone and destructive are looked at, so in this style a destructive row has a
  // red label beside an ordinary icon.
  if (iconStyle === 'legacy-beige') {
    return (
      <View className="size-8 items-center justify-center rounded-thumb bg-sheet">
        <BrandIcon
          name={icon}
          size={settingsCell.iconSize}
          weight="regular"
          className="text-ink-secondary"
          aria-hidden
        />
      </View>
    )
  }
  // Destructive replaces the colour but not the weight below: with iconTone "brand" the icon is
  // red and still filled.
  const color = destructive
    ? 'text-danger'
    : { neutral: 'text-ink', brand: 'text-action', known: 'text-known' }[iconTone]
  return (
    <View className="size-6 items-center justify-center">
      <BrandIcon
        name={icon}
        size={24}
        weight={iconTone === 'brand' ? 'fill' : 'bold'}
        className={color}
        aria-hidden
      />
    </View>
  )
}

function Accessory({ checked, selected, onPress, disabled, chevron = true }: SettingsRowProps) {
  if (checked !== undefined) {
    // The row is the switch. This one only shows its state.
    return (
      <View
        aria-hidden
        importantForAccessibility="no-hide-descendants"
        style={{ pointerEvents: 'none' }}
      >
        {/* A row that can't be used is faint already, and its switch would be so twice. */}
        <Switch isSelected={checked} isDisabled={disabled} tabIndex={-1} style={{ opacity: 1 }} />
      </View>
    )
  }
  // An unselected choice ends here with nothing drawn. Falling through would give it a chevron,
  // since it has an onPress too.
  if (selected !== undefined) {
    return selected ? (
      <BrandIcon
        name="state.check"
        size={settingsCell.iconSize}
        className="text-action"
        aria-hidden
      />
    ) : null
  }
  return onPress && chevron ? (
    <BrandIcon
      name="nav.chevron-right"
      size={settingsCell.accessoryIconSize}
      className="text-ink-quaternary"
      aria-hidden
    />
  ) : null
}
