/*
 * Lists the fox's states for the component gallery: one with the whole fox in each mood, and one
 * with its head and paws around a card.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import type { FoxMood } from './computePose'
import { OnboardingFox } from './OnboardingFox'
import { OnboardingFoxPeekHead, OnboardingFoxPeekPaws } from './OnboardingFoxPeek'
import { OUTFITS } from './outfits'

/**
 * The moods are the keys of OUTFITS, so a new outfit shows up here by itself.
 */
export const onboardingFoxStates: ComponentStates = {
  name: 'OnboardingFox',
  states: {
    'every mood': () => (
      <View className="flex-row flex-wrap justify-center">
        {(Object.keys(OUTFITS) as FoxMood[]).map((mood) => (
          <OnboardingFox key={mood} mood={mood} size={170} />
        ))}
      </View>
    ),
    'looking over a card': () => (
      <View className="items-center">
        <OnboardingFoxPeekHead />
        <View className="-mt-2 h-14 w-40 items-center rounded-group bg-fill">
          <View className="-mt-2">
            <OnboardingFoxPeekPaws />
          </View>
        </View>
      </View>
    ),
  },
}
