import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { Skeleton } from '@/ui/Skeleton'

/** Stands for the rows of a word list while they load. */
export function WordListSkeleton({
  rows = 6,
  animate = true,
}: {
  rows?: number
  animate?: boolean
}) {
  useTranslation()
  return (
    <View accessible role="progressbar" aria-busy aria-label={t('加载中…')}>
      {Array.from({ length: rows }, (_, row) => (
        <View key={row} className="gap-2 border-b-[0.5px] border-rule p-4">
          <Skeleton pulsing={animate} className="h-4 w-1/3" />
          <Skeleton pulsing={animate} className="h-3 w-3/4" />
        </View>
      ))}
    </View>
  )
}
