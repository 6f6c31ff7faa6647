import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { FoxNote } from '@/ui/FoxNote'
import { Text } from '@/ui/Text'

export type YoutubeImmersionControllerProps = {
  active: boolean
  guest?: boolean
  spaceId?: string | null
  supportLanguage: string
  streakCount?: number | null
  bottomSpace: ReactNode
  /** Something of the page covers the whole screen. */
  onCoveredChange: (covered: boolean) => void
  onRequireAccount?: () => void
}

export function YoutubeImmersionController({ bottomSpace }: YoutubeImmersionControllerProps) {
  useTranslation()
  return (
    <View className="flex-1 bg-sheet">
      <View className="flex-1 px-page pt-4">
        <Text typography="heading" weight="bold" role="heading">
          {t('精听')}
        </Text>
        <View className="flex-1 justify-center">
          <FoxNote text={t('这个版本不包含用其他平台的视频学习。')} />
        </View>
      </View>
      {bottomSpace}
    </View>
  )
}
