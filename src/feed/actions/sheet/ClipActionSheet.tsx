import { t, useTranslation } from '@/i18n/translator'
import { BottomSheet, type BottomSheetProps } from '@/ui/bottom-sheet/BottomSheet'

export function ClipActionSheet(props: Omit<BottomSheetProps, 'label' | 'testID'>) {
  useTranslation()
  return <BottomSheet {...props} label={t('更多')} testID="clip-action-sheet" />
}
