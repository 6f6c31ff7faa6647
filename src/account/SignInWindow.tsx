import { Modal } from 'react-native'
import { t } from '@/i18n/translator'
import { ModalFocus } from '@/ui/ModalFocus'
import { AppSafeArea } from '@/ui/startup/AppSafeArea'
import { useBackKey } from '@/ui/useBackKey'
import { AccountScreen } from './AccountScreen'

type Props = { visible: boolean; onAuthenticated: () => void; onClose: () => void }

/** Slides the sign-in sheet over the whole screen. */
export function SignInWindow({ visible, onAuthenticated, onClose }: Props) {
  useBackKey(visible, onClose)
  return (
    <Modal
      visible={visible}
      transparent
      animationType="slide"
      onRequestClose={onClose}
      aria-label={t('登录或注册')}
    >
      <AppSafeArea modal>
        <ModalFocus active={visible} className="flex-1">
          <AccountScreen onAuthenticated={onAuthenticated} onBack={onClose} />
        </ModalFocus>
      </AppSafeArea>
    </Modal>
  )
}
