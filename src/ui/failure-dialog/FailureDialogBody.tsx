import { Pressable, ScrollView, View } from 'react-native'
import { t } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { NoticeAlertIcon, NoticeButton, NoticeLink } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAnnouncement } from '@/ui/useAnnouncement'

export type FailureDialogBodyProps = {
  title: string
  description?: string
  primaryLabel: string
  onPrimary: () => void
  secondaryLabel?: string
  onClose: () => void
  busy?: boolean
}

export function FailureDialogBody(props: FailureDialogBodyProps) {
  const { title, description, primaryLabel, onPrimary, secondaryLabel, onClose, busy } = props
  useAnnouncement(title)
  useAnnouncement(description)
  return (
    <ScrollView
      className="grow-0 rounded-notice-dialog border-[0.5px] border-card-rim bg-sheet"
      contentContainerClassName="items-center gap-3 p-notice-dialog"
      keyboardShouldPersistTaps="handled"
    >
      <Pressable
        className="-mt-2 -mr-2 -mb-8 h-notice-touch w-notice-touch items-center justify-center self-end"
        role="button"
        aria-label={t('关闭')}
        onPress={onClose}
      >
        <BrandIcon
          name="nav.close"
          size={nativeVisualTokens.notice.statusIcon}
          className="text-ink-secondary"
        />
      </Pressable>
      <View className="h-notice-action w-notice-action items-center justify-center rounded-notice-action bg-action-soft">
        <NoticeAlertIcon dialog />
      </View>
      <Text typography="title" weight="bold" className="text-center" role="heading">
        {title}
      </Text>
      {description !== undefined && (
        <Text typography="detail" className="text-center text-ink-secondary" role="alert">
          {description}
        </Text>
      )}
      <View className="self-stretch pt-2">
        <NoticeButton label={primaryLabel} onPress={onPrimary} disabled={busy} />
      </View>
      {secondaryLabel !== undefined && <NoticeLink label={secondaryLabel} onPress={onClose} />}
    </ScrollView>
  )
}
