import { Pressable } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { BrandIcon } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

type SoundToggleProps = {
  muted: boolean
  locale: string
  /** What it shows while muted, and what it tells a screen reader then. */
  chineseOffer: { text: string; label: string }
  /** From the top right corner of the clip. */
  inset: number
  testID: string
  onPress: () => void
}

/** Turns a packaged clip's voice on and off. */
export function SoundToggle({
  muted,
  locale,
  chineseOffer,
  inset,
  testID,
  onPress,
}: SoundToggleProps) {
  return (
    <Pressable
      role="button"
      aria-label={
        muted
          ? pickCopy(locale, 'Unmute Japanese voice', chineseOffer.label)
          : pickCopy(locale, 'Mute Japanese voice', '静音')
      }
      testID={testID}
      hitSlop={8}
      onPress={() => onPress()}
      className="absolute z-10 flex-row items-center gap-1 rounded-full bg-media-scrim px-2.5 py-1 active:opacity-70"
      style={{ top: inset, right: inset }}
    >
      <BrandIcon
        name="media.speak"
        size={nativeVisualTokens.iconScale.micro}
        weight={muted ? 'regular' : 'fill'}
        className={muted ? 'text-media-foreground' : 'text-action'}
      />
      <Text typography="micro" weight="semibold" className="text-media-foreground">
        {muted ? pickCopy(locale, 'Sound', chineseOffer.text) : pickCopy(locale, 'On', '原声开')}
      </Text>
    </Pressable>
  )
}
