/*
 * Shows a video in a slightly tilted card, with a fox in headphones at its lower left. Nothing
 * here reads the phase, so the scene doesn't depend on a running `Pulse`.
 */
import { View } from 'react-native'
import { OnboardingFox } from '@/onboarding/fox/OnboardingFox'
import { GOAL_MONTAGE_MEDIA } from '@/onboarding/pool/clipPools'
import { FilmCardVideoWindow } from '@/onboarding/shared/FilmCardVideoWindow'

export function CinemaScene({ reactKey }: { reactKey: number }) {
  // The inner radius of 11 is the outer 14 less the padding of 3, which keeps the two curves
  // parallel. The fox comes last so that it lies over the card.
  return (
    <>
      <View
        className="absolute top-1 right-0 rounded-[14px] border-[0.5px] border-card-rim bg-canvas p-[3px] shadow-card"
        style={{ width: 118, height: 86, transform: [{ rotate: '-2deg' }] }}
      >
        <View className="flex-1 overflow-hidden rounded-[11px] bg-media">
          <FilmCardVideoWindow
            videoSrc={GOAL_MONTAGE_MEDIA.video}
            posterSrc={GOAL_MONTAGE_MEDIA.poster}
            active
          />
        </View>
      </View>
      <View className="absolute -bottom-1 -left-3">
        <OnboardingFox mood="headphones" size={76} reactKey={reactKey} />
      </View>
    </>
  )
}
