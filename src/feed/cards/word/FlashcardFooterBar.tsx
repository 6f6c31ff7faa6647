import { ActivityIndicator, Pressable, View } from 'react-native'
import { t } from '@/i18n/translator'
import { boxShadow } from '@/ui/boxShadow'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { pressOpacity, toggledState } from '@/ui/pressFeedback'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import type { WordCardFaceProps } from './FlipCard'

type FooterProps = WordCardFaceProps & { side: 'front' | 'back' }

const { wordFlashcard: CARD, iconSize, clipActionBar } = nativeVisualTokens

export function FlashcardFooterBar(props: FooterProps) {
  return (
    <View className="flex-row items-center justify-between px-4 pb-4 pt-2.5">
      <View className="size-10" />
      <View className="size-13">{props.speech.onSpeak && <SpeakButton {...props} />}</View>
      <View className="size-10">{props.content.hasBackDetails && <FlipButton {...props} />}</View>
    </View>
  )
}

function SpeakButton({ side, content: { word }, speech }: FooterProps) {
  const { speaking = false, loadingSpeech = false, onSpeak } = speech
  const actionColor = useThemeColor('action')
  const shadow = boxShadow(useThemeColor('shadow-ink'), {
    shadowOffset: CARD.audioShadowOffset,
    shadowRadius: CARD.audioShadowRadius,
    shadowOpacity: CARD.audioShadowOpacity,
  })
  const label = speaking ? t('停止播放发音') : t('朗读 {{word}}', { word })
  return (
    <Pressable
      testID={side === 'front' ? 'word-card-speak' : 'word-card-speak-back'}
      role="button"
      aria-label={loadingSpeech ? t('正在加载标准发音') : label}
      {...toggledState(speaking)}
      aria-busy={loadingSpeech}
      onPress={onSpeak}
      className={cn(ROUND, speaking ? 'bg-action' : RIMMED)}
      style={(state) => [{ boxShadow: shadow }, pressStyle(state)]}
    >
      {loadingSpeech ? (
        <ActivityIndicator size="small" color={actionColor} aria-hidden />
      ) : (
        <BrandIcon
          name="media.speak"
          size={iconSize.ui}
          className={speaking ? 'text-action-foreground' : 'text-action'}
          aria-hidden
        />
      )}
    </Pressable>
  )
}

function FlipButton({ side, onFlip }: FooterProps) {
  const isFront = side === 'front'
  return (
    <Pressable
      testID={isFront ? 'word-card-flip-to-back' : 'word-card-flip-to-front'}
      role="button"
      aria-label={t(isFront ? '查看详情' : '返回')}
      hitSlop={8}
      onPress={onFlip}
      className={cn(ROUND, isFront ? 'bg-canvas/70' : RIMMED)}
      style={pressStyle}
    >
      <BrandIcon
        name="action.reset"
        size={iconSize.targetInfoLarge}
        className={isFront ? 'text-ink-secondary' : 'text-ink'}
        aria-hidden
      />
    </Pressable>
  )
}

const ROUND = 'flex-1 items-center justify-center rounded-full'
const RIMMED = 'border border-rule bg-canvas'

const pressStyle = ({ pressed }: { pressed: boolean }) => ({
  opacity: pressOpacity({ pressed }),
  transform: [{ scale: pressed ? clipActionBar.pressedScale : 1 }],
})
