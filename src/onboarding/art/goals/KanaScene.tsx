/*
 * Shows a fox animation beside three steps of kana that light up in turn. Only `Stairs` reads the
 * phase, so the animation next to it isn't drawn again on every frame.
 */
import { View } from 'react-native'
import { KanaFox } from '@/onboarding/art/artwork'
import { usePhaseStep } from '@/onboarding/art/Pulse'
import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'

/**
 * Each step lies 22 further right and 28 higher than the one before, so a new one should keep that
 * rhythm.
 */
const STAIRS = [
  { kana: 'あ', left: 0, bottom: 4 },
  { kana: 'い', left: 22, bottom: 32 },
  { kana: 'う', left: 44, bottom: 60 },
]

export function KanaScene() {
  return (
    <>
      <KanaFox style={{ position: 'absolute', left: -4, bottom: 0, width: 82, height: 96 }} />
      <Stairs />
    </>
  )
}

function Stairs() {
  // Each step is lit for a third of the period. Phase 0.5 gives index 1, and the still phase of
  // 0.2 gives index 0.
  const lit = usePhaseStep(STAIRS.length)
  // The lit tile rises by 3, and `z-10` keeps its neighbours from covering it.
  return (
    <View className="absolute top-0.5 right-0" style={{ width: 76, height: 94 }}>
      {STAIRS.map(({ kana, left, bottom }, index) => (
        <View
          key={kana}
          className={cn(
            'absolute size-7.5 items-center justify-center rounded-thumb',
            index === lit ? 'z-10 bg-action shadow-card' : 'border-[0.5px] border-rule bg-sheet',
          )}
          style={{ left, bottom: index === lit ? bottom + 3 : bottom }}
        >
          <Text
            typography="label"
            weight="bold"
            language="ja"
            className={cn(index === lit && 'text-action-foreground')}
          >
            {kana}
          </Text>
        </View>
      ))}
    </View>
  )
}
