import { Modal, View } from 'react-native'
import { t } from '@/i18n/translator'
import { FailureDialogBody } from '@/ui/failure-dialog/FailureDialogBody'
import { ModalFocus } from '@/ui/ModalFocus'
import { Text } from '@/ui/Text'
import { useBackKey } from '@/ui/useBackKey'

type SaveOverlayProps = {
  /** Null while the server's answer is awaited. */
  failure: string | null
  onRetry: () => void
  onDismiss: () => void
}

export function SaveOverlay({ failure, onRetry, onDismiss }: SaveOverlayProps) {
  useBackKey(true, onDismiss)
  const title = t(failure === null ? '正在保存…' : '保存失败')
  return (
    <Modal transparent statusBarTranslucent aria-label={title} onRequestClose={onDismiss}>
      <ModalFocus className="flex-1 items-center justify-center bg-scrim px-page">
        <View className="w-full max-w-notice-modal">
          {failure === null ? (
            <View
              accessible
              role="progressbar"
              aria-label={t('保存中')}
              aria-busy
              className="items-center gap-2 rounded-notice-dialog bg-sheet p-notice-dialog"
            >
              <Text typography="title" weight="bold">
                {title}
              </Text>
              <Text typography="detail" className="text-center text-ink-secondary">
                {t('正在等待服务器确认，请稍候。')}
              </Text>
            </View>
          ) : (
            <FailureDialogBody
              title={title}
              description={failure}
              primaryLabel={t('重试')}
              onPrimary={onRetry}
              secondaryLabel={t('继续调整')}
              onClose={onDismiss}
            />
          )}
        </View>
      </ModalFocus>
    </Modal>
  )
}
