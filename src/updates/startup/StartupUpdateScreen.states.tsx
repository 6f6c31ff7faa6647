/*
 * Gallery entries that show the startup update screen in fixed phases, with buttons that do
 * nothing.
 */
import { View } from 'react-native'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import type { StartupUpdatePhase } from './createStartupUpdate'
import { StartupUpdateScreen } from './StartupUpdateScreen'

const nothing = () => {}
/**
 * Gives a function that renders, so nothing is built until the gallery calls it. The fixed height
 * gives the screen room outside a real startup.
 */
const during =
  (phase: StartupUpdatePhase, progress = 0) =>
  () => (
    <View className="-mx-page h-[220px]">
      <StartupUpdateScreen
        phase={phase}
        progress={progress}
        onRetry={nothing}
        onRestart={nothing}
      />
    </View>
  )

export const startupUpdateScreenStates: ComponentStates = {
  name: 'StartupUpdateScreen',
  states: {
    checking: during('checking'),
    'the download begins': during('downloading'),
    downloading: during('downloading', 42),
    complete: during('complete'),
    offline: during('offline'),
    failed: during('failed'),
    'it can not restart itself': during('restart_required'),
  },
}
