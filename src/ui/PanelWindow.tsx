import { Modal } from 'react-native'
import { ModalFocus } from './ModalFocus'
import { PanelSurface, type PanelProps } from './Panel'
import { useBackKey } from './useBackKey'

/** A panel at the bottom of a dimmed screen. Every way out only asks the caller to close it. */
export function PanelWindow({
  visible = true,
  label,
  ...panel
}: PanelProps & { visible?: boolean }) {
  useBackKey(visible, panel.onClose)
  return (
    <Modal
      visible={visible}
      transparent
      animationType="fade"
      presentationStyle="overFullScreen"
      onRequestClose={panel.onClose}
      aria-label={label}
    >
      <ModalFocus active={visible} className="flex-1" onAccessibilityEscape={panel.onClose}>
        <PanelSurface {...panel} />
      </ModalFocus>
    </Modal>
  )
}
