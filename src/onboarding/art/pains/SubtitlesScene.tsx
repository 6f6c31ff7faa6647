/*
 * Draws a fox beside a spoken Japanese line whose translation keeps fading away. The sound bars
 * and the fade each call `usePhase`, so only those two small components depend on the pulse and
 * the scene takes nothing but a locale.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { pickCopy } from '@/onboarding/answers/copy'
import { swing, usePhase } from '@/onboarding/art/Pulse'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { Text } from '@/ui/Text'

/**
 * Doubles as the React keys of the bars, so no height may occur twice.
 */
const BAR_HEIGHTS = [9, 16, 12, 18]

export function SubtitlesScene({ locale }: { locale: string }) {
  return (
    <>
      <OnboardingFox mood="listen" size={56} />
      <View className="flex-1 gap-1">
        <View className="flex-row items-center justify-between">
          <Text typography="detail" weight="bold" language="ja">
            やばい、終電なくなる！
          </Text>
          <VoiceMeter />
        </View>
        <Fading>
          <Text typography="caption" numberOfLines={1} className="text-ink-secondary">
            {pickCopy(locale, 'Oh no, last train! (fading out…)', '糟糕，末班车！（字幕淡出中…）')}
          </Text>
        </Fading>
      </View>
    </>
  )
}

function VoiceMeter() {
  const phase = usePhase()
  return (
    <View className="h-4.5 flex-row items-center gap-0.5 pr-1">
      {BAR_HEIGHTS.map((full, index) => {
        const loudness = 0.5 + 0.5 * Math.abs(swing(phase + 0.18 * index))
        // The floor of 6 keeps a quiet bar visible: 9 at loudness 0.5 would be 4.5 and is drawn as
        // 6.
        const height = Math.max(6, full * loudness)
        return <View key={full} className="w-1 rounded-full bg-action" style={{ height }} />
      })}
    </View>
  )
}

function Fading({ children }: { children: ReactNode }) {
  // The cosine is negative from phase 0.25 to 0.75, so the caption rests at 0.14 for half a cycle
  // and peaks at 1 on phase 0.
  const opacity = 0.14 + 0.86 * Math.max(0, Math.cos(2 * Math.PI * usePhase()))
  return <View style={{ opacity }}>{children}</View>
}
