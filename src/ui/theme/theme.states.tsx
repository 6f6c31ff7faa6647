/*
 * Shows the theme's values in a gallery: three states draw a tile for each name in the colour
 * tables, the fourth draws four boxes that pair a radius with a shadow. The names come from the
 * keys of the tables, so a colour added there appears without a change here. Swatches resolves
 * them with themeValue for the active theme.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { Text } from '@/ui/Text'
import { useActiveTheme } from './activeTheme'
import { appColors, derivedColors, semanticColors, sharedColors } from './colors'
import { themeValue } from './themeValue'

function Swatches({ names }: { names: readonly string[] }) {
  // themeValue is a plain function and can't know the theme, so the hook supplies it. The label
  // under a tile drops the prefix: `--color-field` reads `field`, and `--link` reads `link`.
  const theme = useActiveTheme()
  return (
    <View className="flex-row flex-wrap gap-2">
      {names.map((name) => (
        <View key={name} className="w-[84px] gap-1">
          <View
            className="h-9 rounded-tag border border-rule"
            style={{ backgroundColor: String(themeValue(name, theme)) }}
          />
          <Text className="text-[8px] leading-[10px] text-ink-secondary">
            {name.replace('--color-', '').replace('--', '')}
          </Text>
        </View>
      ))}
    </View>
  )
}

/**
 * Names serve as React keys, so the two lists joined under 'component kit' must not share one.
 */
export const themeStates: ComponentStates = {
  name: 'Theme',
  states: {
    'app colours': () => <Swatches names={Object.keys(appColors)} />,
    'colours of both themes': () => <Swatches names={Object.keys(sharedColors)} />,
    'component kit': () => (
      <Swatches names={[...Object.keys(semanticColors), ...Object.keys(derivedColors)]} />
    ),
    'shadows and radii': () => (
      <View className="flex-row gap-4 p-2">
        <View className="size-16 rounded-thumb bg-canvas shadow-card" />
        <View className="size-16 rounded-group bg-canvas shadow-md" />
        <View className="size-16 rounded-sheet bg-overlay shadow-overlay" />
        <View className="size-16 rounded-4xl bg-surface shadow-surface" />
      </View>
    ),
  },
}
