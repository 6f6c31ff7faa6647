import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { PanelHeading } from '@/ui/Panel'
import { PanelWindow } from '@/ui/PanelWindow'
import { Text } from '@/ui/Text'

type RecallSkipConfirmationProps = { open: boolean; onCancel: () => void; onConfirm: () => void }

/** A swipe comes easily in a feed: one past an open question is asked about first. */
export function RecallSkipConfirmation({ open, onCancel, onConfirm }: RecallSkipConfirmationProps) {
  useTranslation()
  const title = t('跳过这题？')
  return (
    <PanelWindow visible={open} label={title} scrimLabel={t('继续作答')} onClose={onCancel}>
      <PanelHeading title={title} onClose={onCancel}>
        <Text typography="detail" className="text-ink-secondary">
          {t('跳过不会记成答错。')}
        </Text>
      </PanelHeading>
      <View className="flex-row gap-3">
        <AppButton variant="secondary" size="lg" className="flex-1" onPress={onCancel}>
          {t('继续作答')}
        </AppButton>
        <AppButton size="lg" className="flex-1" onPress={onConfirm}>
          <Text weight="bold" className="text-action-foreground">
            {t('跳过')}
          </Text>
        </AppButton>
      </View>
    </PanelWindow>
  )
}
