import type { ReactNode } from 'react'
import { Modal } from 'react-native'
import { ModalFocus } from './ModalFocus'
import { AppSafeArea } from './startup/AppSafeArea'
import { useBackKey } from './useBackKey'

type PageWindowProps = {
  /** What a screen reader calls it. */
  label: string
  testID?: string
  /** The system's way back was taken. */
  onRequestClose: () => void
  children?: ReactNode
}

/** A page in a window of its own, over the whole screen and under the system's bars. */
export function PageWindow({ label, testID, onRequestClose, children }: PageWindowProps) {
  useBackKey(true, onRequestClose)
  return (
    <Modal
      visible
      testID={testID}
      aria-label={label}
      presentationStyle="fullScreen"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onRequestClose}
    >
      <AppSafeArea modal>
        <ModalFocus className="flex-1">{children}</ModalFocus>
      </AppSafeArea>
    </Modal>
  )
}
