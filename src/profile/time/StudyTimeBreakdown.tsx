import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { listeningLabel } from './listeningLabel'
import { UNKNOWN_VALUE } from './MetricValue'

type Amount = number | null

export function StudyTimeBreakdown({ courseMs, videoMs }: { courseMs: Amount; videoMs: Amount }) {
  useTranslation()
  return (
    <View className="gap-3">
      <Row icon="course.theory" label={t('课程')} ms={courseMs} />
      <Row icon="media.play-circle" label={t('视频')} ms={videoMs} />
    </View>
  )
}

const Row = ({ icon, label, ms }: { icon: BrandIconName; label: string; ms: Amount }) => (
  <View className="flex-row items-center gap-2">
    <BrandIcon
      name={icon}
      size={nativeVisualTokens.settingsCell.iconSize}
      className="text-ink-secondary"
      aria-hidden
    />
    <Text typography="detail" className="flex-1">
      {label}
    </Text>
    <Text typography="detail" weight="semibold" className="tabular-nums">
      {ms === null ? UNKNOWN_VALUE : listeningLabel(ms)}
    </Text>
  </View>
)
