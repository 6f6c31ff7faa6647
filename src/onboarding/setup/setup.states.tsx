import { View } from 'react-native'
import { GoalPaceIcon } from '@/onboarding/icons/GoalPaceIcon'
import { LanguageFlag } from '@/onboarding/icons/LanguageFlag'
import { MotivationIcon } from '@/onboarding/icons/MotivationIcon'
import { ProficiencyBars } from '@/onboarding/icons/ProficiencyBars'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { SetupButton } from './SetupButton'
import { SetupOptionCard } from './SetupOptionCard'

const onPress = () => {}

export const setupWidgetStates: ComponentStates = {
  name: 'SetupWidgets',
  ground: 'sheet',
  states: {
    buttons: () => (
      <View className="gap-2">
        <SetupButton onPress={onPress} elevation="soft-3d">
          With a lip
        </SetupButton>
        <SetupButton onPress={onPress} disabled>
          Disabled
        </SetupButton>
        <SetupButton onPress={onPress} variant="outline">
          Outline
        </SetupButton>
        <SetupButton onPress={onPress} variant="ghost">
          Ghost
        </SetupButton>
      </View>
    ),
    cards: () => (
      <View className="gap-2">
        <SetupOptionCard
          title="Japanese"
          badge="Popular"
          selected
          leading={<LanguageFlag lang="ja" />}
        />
        <SetupOptionCard
          title="Korean"
          badge="Soon"
          locked
          selected={false}
          leading={<LanguageFlag lang="ko" locked />}
        />
        <SetupOptionCard
          title="Spanish"
          rightText="A1"
          selected={false}
          leading={<LanguageFlag lang="es" />}
        />
        <SetupOptionCard title="One of several" detail="With a detail" multiSelect selected />
      </View>
    ),
    icons: () => (
      <View className="flex-row flex-wrap items-center gap-3">
        {[0, 2, 4].map((level) => (
          <ProficiencyBars key={level} level={level} />
        ))}
        {['anime', 'travel', 'career', 'connect', 'education', 'growth'].map((id) => (
          <MotivationIcon key={id} id={id} />
        ))}
        {['casual', 'regular', 'serious', 'intense'].map((id) => (
          <GoalPaceIcon key={id} id={id} />
        ))}
      </View>
    ),
  },
}
