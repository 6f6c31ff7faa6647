import { Portal } from 'heroui-native/portal'
import { useId } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { Easing } from 'react-native-reanimated'
import { t } from '@/i18n/translator'
import { SheetWindow } from '@/ui/SheetWindow'
import { useSlideUp } from '@/ui/useSlideUp'
import { AccountScreen } from './AccountScreen'

type Props = { visible: boolean; onAuthenticated: () => void; onClose: () => void }

const SLIDE = { duration: 300, easing: Easing.out(Easing.cubic) }

/**
 * Slides the sign-in sheet over the whole screen. Not in a window of the system's: pages of Google and
 * Apple open over it, and an iPhone can't close a window that lies under one.
 */
export function SignInWindow({ visible, onAuthenticated, onClose }: Props) {
  const name = useId()
  const { mounted, slide } = useSlideUp(visible, SLIDE)
  if (!mounted) return null
  return (
    <Portal name={`sign-in-${name}`}>
      <SheetWindow label={t('登录或注册')} isOpen={visible} focusFirst onRequestClose={onClose}>
        <Animated.View style={[StyleSheet.absoluteFill, slide]}>
          <AccountScreen onAuthenticated={onAuthenticated} onBack={onClose} />
        </Animated.View>
      </SheetWindow>
    </Portal>
  )
}
