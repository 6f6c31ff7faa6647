/*
 * Shows three tiles, each with a scene and a numbered step, and lights them one after another. The
 * scene itself runs again whenever the phase moves, but the memoized `Turn` does not. A change of
 * step therefore redraws just the tile that goes dark and the one that lights up.
 */
import { memo } from 'react'
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { usePhaseStep } from '@/onboarding/art/Pulse'
import { Image } from '@/platform/image'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'
import train from '../../../../assets/mascot/path/side-scenes/blue-train.png'
import ramen from '../../../../assets/mascot/path/side-scenes/capybara-chopsticks.png'
import tangerine from '../../../../assets/mascot/path/side-scenes/tangerine.png'

/**
 * Each pair holds the English text and then the Chinese one, the order in which `pickCopy` is
 * given them.
 */
const TURNS = [
  { picture: train, scene: ['Train', '电车'], step: ['1. Real', '1. 原片'] },
  { picture: ramen, scene: ['Ramen', '拉面'], step: ['2. Clear', '2. 清晰音'] },
  { picture: tangerine, scene: ['Daily', '日常'], step: ['3. Replay', '3. 回听'] },
] as const

export function SpeedScene({ locale }: { locale: string }) {
  // Each tile has a third of the period, so phase 0.7 lights index 2.
  const lit = usePhaseStep(TURNS.length)
  // `turn` is the constant's own object. One built here would be new on every frame and defeat the
  // memo.
  return TURNS.map((turn, index) => (
    <Turn key={index} turn={turn} locale={locale} isLit={index === lit} />
  ))
}

type TurnProps = { turn: (typeof TURNS)[number]; locale: string; isLit: boolean }

const Turn = memo(function Turn({ turn: { picture, scene, step }, locale, isLit }: TurnProps) {
  // The unlit tile has a transparent border of the same thickness, so its content doesn't shift
  // when it lights up.
  return (
    <View className="h-full flex-1 gap-1 pb-0.5">
      <View
        className={cn(
          'flex-1 flex-row items-center justify-center gap-1.5 rounded-subtitle border-2 bg-sheet',
          isLit ? 'border-action' : 'border-transparent',
        )}
      >
        <Image source={picture} fit="contain" style={{ width: 26, height: 24 }} />
        <Text typography="caption" weight="bold">
          {pickCopy(locale, scene[0], scene[1])}
        </Text>
      </View>
      <View className={cn('items-center rounded-full py-0.5', isLit ? 'bg-action' : 'bg-sheet')}>
        <Text
          typography="caption"
          weight="bold"
          className={isLit ? 'text-action-foreground' : 'text-ink-secondary'}
        >
          {pickCopy(locale, step[0], step[1])}
        </Text>
      </View>
    </View>
  )
})
