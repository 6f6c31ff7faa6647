import { Pressable } from 'react-native'
import { kanaStrokeAttribution } from '@/course/syllabary/kanaStrokeAttribution'
import { t, useTranslation } from '@/i18n/translator'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { SettingsRow } from '@/ui/settings-kit/SettingsRow'
import { SettingsSection } from '@/ui/settings-kit/SettingsSection'
import { Text } from '@/ui/Text'

export type LearningPreferencesProps = {
  showKanaStrokes?: boolean
  kanaPreferenceBusy?: boolean
  /** Without it the section on kana is left out. */
  onKanaStrokes?: (shown: boolean) => void
  onKanaStrokeLicense?: () => void
  onDailyTarget: () => void
  onTimeZone: () => void
  onBack: () => void
}

const STROKE_CREDIT = [
  'KanjiVG',
  kanaStrokeAttribution.creator,
  kanaStrokeAttribution.license,
].join(' · ')

export function LearningPreferences(props: LearningPreferencesProps) {
  const { showKanaStrokes = false, onKanaStrokes } = props
  useTranslation()
  return (
    <SettingsPage title={t('学习偏好')} backLabel={t('返回我的')} onBack={props.onBack}>
      <SettingsSection title={t('每日目标')}>
        <SettingsRow
          label={t('每日新词目标')}
          description={t('每天新学的词汇数量，不包含到期复习。')}
          onPress={props.onDailyTarget}
        />
        <SettingsRow
          label={t('学习日时区')}
          description={t('用于计算每日目标和连续学习天数。')}
          onPress={props.onTimeZone}
        />
      </SettingsSection>
      {onKanaStrokes && (
        <SettingsSection title={t('一般偏好')}>
          <SettingsRow
            label={t('显示50音笔画')}
            checked={showKanaStrokes}
            disabled={props.kanaPreferenceBusy}
            onPress={() => onKanaStrokes(!showKanaStrokes)}
          />
          <Pressable role="link" onPress={props.onKanaStrokeLicense} className="px-cell-inset py-3">
            <Text typography="micro" className="text-ink-tertiary">
              {STROKE_CREDIT}
            </Text>
          </Pressable>
        </SettingsSection>
      )}
    </SettingsPage>
  )
}
