import { View } from 'react-native'
import { BRAND_ICON_NAMES, BrandIcon } from './BrandIcon'
import type { ComponentStates } from './gallery/componentStates'
import { Text } from './Text'

const grid = (weight?: 'regular' | 'bold' | 'fill') => (
  <View className="flex-row flex-wrap gap-x-1 gap-y-3">
    {BRAND_ICON_NAMES.map((name) => (
      <View key={name} className="w-[72px] items-center gap-1">
        <BrandIcon name={name} size={28} weight={weight} className="text-ink" />
        <Text className="text-center text-[8px] leading-[10px] text-ink-tertiary">{name}</Text>
      </View>
    ))}
  </View>
)

export const brandIconStates: ComponentStates = {
  name: 'BrandIcon',
  states: {
    'default weights': () => grid(),
    regular: () => grid('regular'),
  },
}
