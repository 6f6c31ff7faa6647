/*
 * Draws the hints a learner sees over a clip, and the ring for the assistant's entry. Mounting one
 * starts its animation; whether it is due is decided elsewhere, and presses are only passed on to
 * the given callbacks. Where a hint both fades and drifts, the fade is on the outer view and the
 * drift on the icon alone, so the text stands still.
 */
import { Animated, Pressable, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { WHISPER_BUTTON, WhisperBubble } from './WhisperBubble'
import { useRingPulse, useWhisperDrift, useWhisperFadeIn } from './whisperMotion'

const { feedHints: hints, iconSize } = nativeVisualTokens
/**
 * Hidden from screen readers, since the words beside the icon already say it.
 */
const ICON = { size: iconSize.whisperIcon, weight: 'bold', 'aria-hidden': true } as const
const AI_WHISPER_GAP = 10
/** A bubble that is placed from one side would else be as narrow as the entry beside it. */
const AI_WHISPER_ROOM = 260

const useBackdropTone = () =>
  useClipLightBackdrop() ? 'text-ink-tertiary' : 'text-media-foreground'

/**
 * Takes no touches, so a swipe that begins on the hint reaches what lies beneath it. The text has
 * an opacity of its own, which multiplies with that of the fade around it.
 */
export function VerticalSwipeWhisper() {
  useTranslation()
  const tone = useBackdropTone()
  const opacity = useWhisperFadeIn(hints.fadeMs)
  const translateY = useWhisperDrift(hints.whisperLiftOffset)
  return (
    <Animated.View testID="feed-hint-vertical-swipe" style={{ opacity, pointerEvents: 'none' }}>
      <View className="flex-row items-center justify-center gap-1">
        <Animated.View style={{ transform: [{ translateY }] }}>
          <BrandIcon name="nav.chevron-up" className={tone} {...ICON} />
        </Animated.View>
        <Text
          typography="caption"
          weight="medium"
          className={tone}
          style={{ opacity: hints.whisperSoftOpacity }}
        >
          {t('上滑换新词')}
        </Text>
      </View>
    </Animated.View>
  )
}

/**
 * Unlike the swipe up, this one can also be pressed, so it keeps its touches and carries a label.
 */
export function HorizontalSwipeWhisper({ onPress }: { onPress: () => void }) {
  useTranslation()
  const tone = useBackdropTone()
  // Only the fade is delayed. The drift starts on mount, so the arrow is already moving when it
  // becomes visible.
  const opacity = useWhisperFadeIn(hints.enterMs, hints.aiRingDelayMs)
  const translateX = useWhisperDrift(hints.whisperNudgeOffset)
  return (
    <Animated.View testID="feed-hint-horizontal-swipe" style={{ opacity }}>
      <Pressable
        {...WHISPER_BUTTON}
        aria-label={t('左滑换例句')}
        onPress={onPress}
        className="flex-row items-center gap-1"
      >
        <Animated.View style={{ transform: [{ translateX }] }}>
          <BrandIcon name="nav.chevron-left" className="text-action" {...ICON} />
        </Animated.View>
        <Text
          typography="caption"
          weight="medium"
          numberOfLines={1}
          className={tone}
          style={{ opacity: hints.whisperTextOpacity }}
        >
          {t('左滑换例句')}
        </Text>
      </Pressable>
    </Animated.View>
  )
}

/**
 * Centring itself keeps the bubble as wide as its content; stretched over its parent, it would
 * have its tail in the middle of the parent's width.
 */
export function SubtitleTapWhisper({ onDismiss }: { onDismiss: () => void }) {
  useTranslation()
  const opacity = useWhisperFadeIn(hints.enterMs)
  const { whisperDotSize: size, whisperDotOpacity } = hints
  return (
    <Animated.View testID="feed-hint-subtitle-tap" style={{ opacity, alignSelf: 'center' }}>
      <WhisperBubble tail="bottom" onDismiss={onDismiss}>
        <View
          className="rounded-full bg-action"
          style={{ width: size, height: size, opacity: whisperDotOpacity }}
        />
        <Text typography="caption" weight="medium" className="text-ink-secondary">
          {t('点任意词查释义')}
        </Text>
      </WhisperBubble>
    </Animated.View>
  )
}

type AiExplainWhisperProps = { onOpen: () => void; onDismiss: () => void }

/** Places itself: above the entry in the action bar, left of it in the rail. */
export function AiExplainWhisper({ onOpen, onDismiss }: AiExplainWhisperProps) {
  useTranslation()
  const isLight = useClipLightBackdrop()
  // Waits as long as the ring does, so the two begin together when they are mounted together.
  const opacity = useWhisperFadeIn(hints.enterMs, hints.aiRingDelayMs)
  // The 100% is measured on the parent: on a light backdrop the bubble's lower edge meets the
  // parent's top, otherwise its right edge meets the parent's left, and the margin then opens a
  // gap of 10. The tail below has to follow the same choice, or it would point away from the
  // entry.
  const place = isLight
    ? ({ right: 0, bottom: '100%', marginBottom: AI_WHISPER_GAP } as const)
    : ({ top: 0, right: '100%', marginRight: AI_WHISPER_GAP } as const)
  // The width is fixed, and the bubble is pushed to the right end, next to the entry. A bubble 120
  // wide leaves 140 empty on its left, and touches there go through because the wrapper itself
  // takes none.
  return (
    <View
      className="pointer-events-box-none absolute items-end"
      style={[place, { width: AI_WHISPER_ROOM }]}
    >
      <Animated.View testID="feed-hint-ai-explain" style={{ opacity }}>
        <WhisperBubble tail={isLight ? 'bottom-end' : 'end'} onDismiss={onDismiss}>
          <Pressable {...WHISPER_BUTTON} aria-label={t('AI 拆解这句')} onPress={onOpen}>
            <Text typography="caption" weight="semibold" numberOfLines={1} className="text-action">
              {t('AI 拆解这句')}
            </Text>
          </Pressable>
        </WhisperBubble>
      </Animated.View>
    </View>
  )
}

export function AiExplainHintRing() {
  // Both class names are written out whole, since Tailwind finds classes by reading the source
  // text.
  const border = useClipLightBackdrop() ? 'border-action' : 'border-media-foreground'
  const { scale, opacity } = useRingPulse()
  // Scale and opacity act on the outer view and the border fills it, so the line widens along with
  // the ring. It starts at opacity 0 and returns there, so nothing is seen before or after the
  // pulse, and the entry can be pressed through it at any time.
  return (
    <Animated.View
      style={{
        position: 'absolute',
        inset: hints.aiRingInset,
        opacity,
        transform: [{ scale }],
        pointerEvents: 'none',
      }}
    >
      <View className={cn('flex-1 rounded-full border', border)} />
    </Animated.View>
  )
}
