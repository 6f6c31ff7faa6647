/*
 * Draws the bubble around a hint: a bordered surface, a tail made of a rotated square, the given
 * content, and a close button that calls onDismiss. The caller names the side the tail is on, and
 * that name picks its position. The button props are exported so that the hints' own pressables
 * respond to touch in the same way as the close button.
 */
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import type { PressableProps, ViewStyle } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { boxShadow } from '@/ui/boxShadow'
import { BrandIcon } from '@/ui/BrandIcon'
import { pressOpacity } from '@/ui/pressFeedback'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const { feedHints: hints, iconSize, mediaSideAction } = nativeVisualTokens
const HALF_TAIL = hints.whisperTailSize / 2

/**
 * Each entry moves the square out by half its size, so that its centre lies on the bubble's edge.
 * With a size of 8, say, it is moved by 4: one corner sticks out as the tail, and the rest merges
 * with the surface of the same colour. The negative margin does the same along the edge, where 50%
 * would place the square's side and not its centre.
 */
const TAILS = {
  bottom: { bottom: -HALF_TAIL, left: '50%', marginLeft: -HALF_TAIL },
  'bottom-end': { bottom: -HALF_TAIL, right: 20 },
  end: { right: -HALF_TAIL, top: '50%', marginTop: -HALF_TAIL },
} as const satisfies Record<string, ViewStyle>

export const WHISPER_BUTTON = {
  role: 'button',
  hitSlop: mediaSideAction.hitSlop,
  // A function, so that the opacity follows the press without any state in the component.
  style: ({ pressed }) => ({ opacity: pressOpacity({ pressed }) }),
} satisfies PressableProps

type WhisperBubbleProps = { tail: keyof typeof TAILS; onDismiss: () => void; children: ReactNode }

export function WhisperBubble({ tail, onDismiss, children }: WhisperBubbleProps) {
  useTranslation()
  const shadow = boxShadow(useThemeColor('shadow-ink'), {
    shadowOffset: hints.whisperShadowOffset,
    shadowRadius: hints.whisperShadowRadius,
    shadowOpacity: hints.whisperShadowOpacity,
  })
  // The tail comes before the children and the button, so these are painted over it, and its
  // wrapper lets touches through.
  return (
    <View
      className="flex-row items-center gap-1.5 border border-whisper-border bg-whisper-surface py-1 pr-1 pl-2.5"
      style={{ borderRadius: hints.whisperRadius, boxShadow: shadow }}
    >
      {/* Within a view without padding: a phone subtracts the padding before it takes the half. */}
      <View className="pointer-events-none absolute inset-0">
        <View
          className="absolute bg-whisper-surface"
          style={{
            ...TAILS[tail],
            width: hints.whisperTailSize,
            height: hints.whisperTailSize,
            borderRadius: hints.whisperTailRadius,
            transform: [{ rotate: '45deg' }],
          }}
        />
      </View>
      {children}
      <Pressable
        {...WHISPER_BUTTON}
        aria-label={t('关闭提示')}
        onPress={onDismiss}
        className="size-5 items-center justify-center rounded-full"
      >
        <BrandIcon
          name="nav.close"
          size={iconSize.whisperIcon}
          weight="bold"
          className="text-ink-quaternary"
          aria-hidden
        />
      </Pressable>
    </View>
  )
}
