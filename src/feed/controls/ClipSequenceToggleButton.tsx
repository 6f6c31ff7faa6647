/*
 * Draws the toggle and, above it, a short-lived bubble that confirms a switch. The button only
 * reports presses: the caller owns active and raises bubbleNonce together with a message when it
 * wants a confirmation. The bubble hook turns a new nonce into text plus a fading opacity, and the
 * text going back to null takes the bubble out of the tree.
 */
import { memo, useEffect, useRef, useState } from 'react'
import { Animated, Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { BrandIcon } from '@/ui/BrandIcon'
import { toggledState } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { ACTION_BAR, barPressStyle, useFeedScreenTier } from './screenTier'

const { audioSequence, feedHints, clipActionBar } = nativeVisualTokens

export type ClipSequenceToggleButtonProps = {
  /** A clear reading is played beside the clip's own sound. */
  active: boolean
  disabled?: boolean
  /** Confirms a switch. Shown once for each new nonce. */
  bubbleMessage: string
  bubbleNonce: number
  onPress: () => void
}

/** Switches between the plain clip and the clip beside a clear reading. */
export const ClipSequenceToggleButton = memo(function ClipSequenceToggleButton({
  active,
  disabled = false,
  bubbleMessage,
  bubbleNonce,
  onPress,
}: ClipSequenceToggleButtonProps) {
  useTranslation()
  const bar = ACTION_BAR[useFeedScreenTier()]
  const bubble = useBubble(bubbleMessage, bubbleNonce)
  return (
    <View className="pointer-events-box-none items-center overflow-visible">
      {bubble.text !== null && <Bubble text={bubble.text} opacity={bubble.opacity} />}
      <Pressable
        role="button"
        aria-label={active ? t('标准音对照') : t('原片循环')}
        {...toggledState(active)}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={onPress}
        testID="clip-sequence-toggle-button"
        hitSlop={clipActionBar.hitSlop}
        className="items-center justify-center overflow-visible"
        style={({ pressed }) => [{ height: bar.height }, barPressStyle({ pressed, disabled })]}
      >
        <BrandIcon
          name={active ? 'clip.loop-audio' : 'clip.loop-video'}
          size={bar.iconSize}
          weight="regular"
          className={active ? 'text-audio-cue' : 'text-ink-secondary'}
          aria-hidden
        />
      </Pressable>
    </View>
  )
})

/**
 * Positioned absolutely above the button, so its coming and going does not move the bar. The outer
 * view has a fixed width in which the pill is centred, and it lets touches through.
 */
function Bubble({ text, opacity }: { text: string; opacity: Animated.Value }) {
  const shadowColor = useThemeColor('shadow-ink')
  const borderColor = useThemeColor('whisper-border')
  const backgroundColor = useThemeColor('whisper-surface')
  return (
    <View
      className="absolute bottom-full items-center"
      style={{
        width: audioSequence.toggleBubbleMaxWidth,
        marginBottom: audioSequence.toggleBubbleGap,
        pointerEvents: 'none',
      }}
    >
      <Animated.View
        testID="clip-sequence-toggle-bubble"
        style={{
          flexDirection: 'row',
          paddingHorizontal: 12,
          paddingVertical: 6,
          borderWidth: 1,
          borderColor,
          backgroundColor,
          borderRadius: feedHints.whisperRadius,
          shadowColor,
          shadowOpacity: feedHints.whisperShadowOpacity,
          shadowRadius: feedHints.whisperShadowRadius,
          shadowOffset: feedHints.whisperShadowOffset,
          elevation: feedHints.whisperElevation,
          opacity,
        }}
      >
        <Text typography="caption" weight="medium" numberOfLines={1} aria-live="polite">
          {text}
        </Text>
      </Animated.View>
    </View>
  )
}

function useBubble(message: string, nonce: number) {
  const [text, setText] = useState<string | null>(null)
  const [opacity] = useState(() => new Animated.Value(0))
  // Holds the last nonce that was shown, starting with the one at mount, so no bubble appears at
  // first.
  const seen = useRef(nonce)
  const stop = useRef<() => void>(undefined)
  // Cleans up on unmount only. The effect below returns no cleanup, so a message that changes
  // under the same nonce leaves the running bubble to finish with its old text.
  useEffect(() => () => stop.current?.(), [])
  useEffect(() => {
    // An empty message returns before the nonce is recorded, so the bubble still shows if the text
    // arrives a render later.
    if (nonce === seen.current || message === '') return
    seen.current = nonce
    // Ends the previous run first, since both would drive the same opacity.
    stop.current?.()
    const fade = (toValue: number) =>
      Animated.timing(opacity, {
        toValue,
        duration: audioSequence.toggleBubbleFadeMs,
        useNativeDriver,
      })
    const show = Animated.sequence([
      fade(1),
      Animated.delay(audioSequence.toggleBubbleHoldMs),
      fade(0),
    ])
    const frame = requestAnimationFrame(() => {
      setText(message)
      // A run cut short leaves the opacity part way, so each one starts again from invisible.
      opacity.setValue(0)
      // A stopped run reports finished as false and leaves the text alone; clearing it then would
      // be left to the run that replaced it.
      show.start(({ finished }) => finished && setText(null))
    })
    // Covers both stages: before the frame fires there is only the request to cancel, and
    // afterwards the animation to stop.
    stop.current = () => {
      cancelAnimationFrame(frame)
      show.stop()
    }
  }, [message, nonce, opacity])
  return { text, opacity }
}
