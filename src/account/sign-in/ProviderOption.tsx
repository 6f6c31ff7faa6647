import { AppleLogoIcon } from 'phosphor-react-native/src/icons/AppleLogo'
import { GoogleLogoIcon } from 'phosphor-react-native/src/icons/GoogleLogo'
import { UserIcon } from 'phosphor-react-native/src/icons/User'
import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { useActiveTheme } from '@/ui/theme/activeTheme'
import { themeColor } from '@/ui/theme/themeValue'
import { authenticationStyles } from './authenticationStyles'

const GLYPHS = { email: UserIcon, google: GoogleLogoIcon, apple: AppleLogoIcon }

/** The room beside a centred label: the glyph's, and as much on the other side. */
const ROOM_BESIDE_LABEL = 96
/** Beside a long label, with a little to spare: the space between its letters doesn't shrink. */
const LONG_LABEL_INSETS = 48 + 16 + 4
const LABEL_SIZE = 16
const SMALLEST_SCALE = 11 / 15

type Props = {
  provider: keyof typeof GLYPHS
  language: string
  label: string
  disabled: boolean
  onPress: () => void
}

/** One way to sign in. A label too long to stand in the middle starts beside the glyph. */
export function ProviderOption({ provider, language, label, disabled, onPress }: Props) {
  const [rowWidth, setRowWidth] = useState(0)
  const [labelWidth, setLabelWidth] = useState(0)
  // Shown only once it is measured, or a long label would be seen to jump from the middle to the side.
  const isMeasured = rowWidth > 0 && labelWidth > 0
  const isLong = isMeasured && labelWidth + ROOM_BESIDE_LABEL > rowWidth
  // Worked out here, since browsers don't shrink a text to fit by themselves.
  const scale = isLong ? Math.min(1, (rowWidth - LONG_LABEL_INSETS) / labelWidth) : 1
  const Glyph = GLYPHS[provider]
  const color = themeColor('ink', useActiveTheme())
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      onLayout={({ nativeEvent }) => setRowWidth(nativeEvent.layout.width)}
      className={authenticationStyles.providerRow}
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <View className={authenticationStyles.providerGlyph}>
        <Glyph size={24} color={color} weight={provider === 'apple' ? 'fill' : 'bold'} />
      </View>
      <View
        className={cn(
          authenticationStyles.providerLabel,
          isLong ? 'left-12' : 'left-11',
          !isMeasured && 'opacity-0',
        )}
      >
        <Text
          typography="label"
          weight="medium"
          language={language}
          numberOfLines={1}
          className={isLong ? 'text-left' : 'text-center'}
          style={scale < 1 && { fontSize: LABEL_SIZE * Math.max(SMALLEST_SCALE, scale) }}
        >
          {label}
        </Text>
      </View>
      <View
        className="absolute left-0 top-0 opacity-0"
        style={{ pointerEvents: 'none' }}
        aria-hidden
      >
        <Text
          typography="label"
          weight="medium"
          language={language}
          numberOfLines={1}
          onLayout={({ nativeEvent }) => setLabelWidth(nativeEvent.layout.width)}
        >
          {label}
        </Text>
      </View>
    </Pressable>
  )
}
