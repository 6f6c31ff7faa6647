/*
 * Draws one row with the app icon, a sample word, the reminder time and, when there is one, a clip
 * poster. It holds no state and takes no presses, so a new time shows as soon as the parent passes
 * it.
 */
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { Image } from '@/platform/image'
import type { ImageProps } from '@/platform/image/contract'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import appIcon from '../../../assets/brand/app-icon.png'

/**
 * The time is printed exactly as given. Without a poster the text column, which is flexible, takes
 * up the free width.
 */
type Props = { time: string; poster?: ImageProps['source']; locale: string }

/**
 * Stays Japanese in both locales, and its Text is marked as Japanese to match.
 */
const SAMPLE_WORD = '大丈夫'
/**
 * Shared by the app icon and the poster, so the two ends of the row stay the same size.
 */
const THUMBNAIL = { width: 40, height: 40, borderRadius: nativeVisualTokens.radius.thumb }

/** A sample in the shape of a notification. */
export function ReminderPreview({ time, poster, locale }: Props) {
  return (
    <View className="flex-row items-center gap-3 rounded-sheet border-[0.5px] border-card-rim bg-canvas p-3.5 shadow-float">
      <Image source={appIcon} fit="cover" style={THUMBNAIL} />
      <View className="flex-1">
        <View className="flex-row items-baseline gap-2">
          <Text typography="body" weight="bold" language="ja" numberOfLines={1} className="flex-1">
            {SAMPLE_WORD}
          </Text>
          <Text
            testID="notify-primer-preview-time"
            typography="caption"
            weight="bold"
            className="text-action"
          >
            {time}
          </Text>
        </View>
        <Text typography="caption" className="text-ink-secondary">
          {pickCopy(locale, 'Replay the Tokyo ramen clip · 5s', '回听东京拉面片段 · 5 秒巩固')}
        </Text>
      </View>
      {poster !== undefined && <Image source={poster} fit="cover" style={THUMBNAIL} />}
    </View>
  )
}
