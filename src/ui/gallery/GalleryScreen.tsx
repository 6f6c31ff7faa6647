import { Component, useLayoutEffect } from 'react'
import type { ReactNode } from 'react'
import { ScrollView, View } from 'react-native'
import { useInterfaceLanguage } from '@/i18n/translator'
import { errorText } from '@/lib/errors/errorText'
import { useAppFonts } from '@/ui/fonts'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { setActiveTheme } from '@/ui/theme/activeTheme'
import { usePageLanguage } from '@/ui/usePageLanguage'
import type { ComponentStates } from './componentStates'

export type GalleryProps = {
  components: readonly ComponentStates[]
  /** "dark", or light for anything else. */
  theme?: string
  /** Draws the one of this name alone. If there is none, only the names of all are listed. */
  component?: string
}

const GROUNDS = { canvas: 'bg-canvas', sheet: 'bg-sheet', media: 'bg-stone-500' }

/** Every component in every state, for a look and for pictures. Never part of the shipped application. */
export function GalleryScreen({ components, theme, component }: GalleryProps) {
  const hasFonts = useAppFonts()
  usePageLanguage()
  useLayoutEffect(() => {
    setActiveTheme(theme === 'dark' ? 'dark' : 'light')
  }, [theme])
  const shown = component ? oneOrNames(components, component) : components
  if (!hasFonts) return null
  return (
    <ScrollView className="flex-1 bg-canvas" testID="gallery">
      {shown.map((entry) => (
        <ComponentSection key={entry.name} {...entry} />
      ))}
    </ScrollView>
  )
}

function oneOrNames(components: readonly ComponentStates[], wanted: string): ComponentStates[] {
  const found = components.find(({ name }) => name === wanted)
  return found ? [found] : components.map(({ name }) => ({ name, states: {} }))
}

function ComponentSection({ name, ground = 'canvas', states }: ComponentStates) {
  const language = useInterfaceLanguage()
  return (
    <View testID={`gallery-${name}`} className={cn('gap-4 px-page py-5', GROUNDS[ground])}>
      <Text
        typography="subheading"
        weight="bold"
        className={cn(ground === 'media' && 'text-media-foreground')}
      >
        {name}
      </Text>
      {Object.entries(states).map(([title, draw]) => (
        <View key={`${language}${title}`} className="gap-2">
          <Text
            typography="micro"
            className={ground === 'media' ? 'text-media-foreground' : 'text-ink-tertiary'}
          >
            {title}
          </Text>
          <StateBoundary>
            <State draw={draw} />
          </StateBoundary>
        </View>
      ))}
    </View>
  )
}

/** A component of its own, so that its boundary catches what `draw` throws too. */
const State = ({ draw }: { draw: () => ReactNode }) => draw()

/** A state that can't be drawn says why, and leaves the others on the screen. */
class StateBoundary extends Component<{ children: ReactNode }, { fault?: string }> {
  override state: { fault?: string } = {}

  static getDerivedStateFromError(error: unknown) {
    return { fault: errorText(error) }
  }

  override render() {
    const { fault } = this.state
    if (fault === undefined) return this.props.children
    return (
      <Text testID="fault" className="text-danger-text">
        {fault}
      </Text>
    )
  }
}
