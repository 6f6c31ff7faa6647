import { ScrollView, StyleSheet, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Image } from '@/platform/image'
import { NoticeButton, NoticeLink, type NoticeAction } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import oopsCard from '../../../assets/mascot/oops-card.png'

export type FailurePageProps = {
  title: string
  description?: string
  actionLabel?: string
  onRetry: () => void
  secondary?: NoticeAction
  onLayout?: () => void
}

export function FailurePage(props: FailurePageProps) {
  useTranslation()
  const { title, description, actionLabel, onRetry, secondary, onLayout } = props
  return (
    <ScrollView
      testID="error-page"
      className="flex-1 bg-sheet"
      contentContainerClassName="grow items-center justify-center gap-3 px-6 py-5"
      onLayout={onLayout}
    >
      <View className="h-notice-art w-notice-art overflow-hidden rounded-notice-art" aria-hidden>
        <Image source={oopsCard} fit="contain" style={StyleSheet.absoluteFill} />
      </View>
      <Text typography="title" weight="bold" className="text-center" role="heading">
        {title}
      </Text>
      {description !== undefined && (
        <Text typography="detail" className="text-center text-ink-secondary">
          {description}
        </Text>
      )}
      <View className="mt-1 w-full max-w-notice-primary">
        <NoticeButton label={actionLabel ?? t('重新加载')} onPress={onRetry} />
      </View>
      {secondary && <NoticeLink {...secondary} />}
    </ScrollView>
  )
}
