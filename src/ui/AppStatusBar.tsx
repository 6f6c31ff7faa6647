import { StatusBar } from 'react-native'
import { useActiveTheme } from './theme/activeTheme'

/** "auto" writes the system's time and battery dark on light screens, and light on dark ones. */
export function AppStatusBar({ content }: { content: 'auto' | 'light' }) {
  const isLight = useActiveTheme() === 'dark' || content === 'light'
  return <StatusBar barStyle={isLight ? 'light-content' : 'dark-content'} />
}
