import { useWindowDimensions } from 'react-native'
import { Text } from '@/ui/Text'
import type { TextProps } from '@/ui/Text'
import { setupType } from './setupVisuals'
import type { SetupTypeRole } from './setupVisuals'

export type SetupTextProps = Omit<TextProps, 'role'> & { role?: SetupTypeRole }

/** Text that is smaller in a low window. */
export function SetupText({ role = 'body', style, ...rest }: SetupTextProps) {
  const { height } = useWindowDimensions()
  return <Text {...rest} style={[setupType(height, role), style]} />
}
