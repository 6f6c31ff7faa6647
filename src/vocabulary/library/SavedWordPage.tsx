/*
 * Draws one saved word with its meaning and, if it was saved from a clip, the sentence, its
 * translation and a way back to that clip. It holds no data of its own: the caller loads the word,
 * removes it and reports both through the props. Loading, content and error are drawn
 * independently, so an error can stand below a word that is still shown.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { AwaitingIndicator } from '@/ui/AwaitingIndicator'
import { cn } from '@/ui/classNames'
import { RAISED } from '@/ui/Control'
import { InlineNotice } from '@/ui/notices/notices'
import { SettingsPage } from '@/ui/settings-kit/SettingsPage'
import { Text } from '@/ui/Text'
import { retryAction } from '../controls/retryAction'
import type { VocabularyDetail } from './savedWords'

export type SavedWordPageProps = {
  /**
   * Undefined both during the load and after a failed one; loading and error tell which it is.
   */
  detail: VocabularyDetail | undefined
  loading: boolean
  removing: boolean
  error: string | null
  onBack: () => void
  onOpenClip: (detail: VocabularyDetail) => void
  onRemove: () => void
  onRetry: () => void
}

export function SavedWordPage({ detail, loading, removing, error, ...on }: SavedWordPageProps) {
  useTranslation()
  const transcript = detail?.sourceClip?.clip.transcript
  return (
    <SettingsPage
      title={detail?.targetWord ?? t('词汇详情')}
      titleLanguage={detail && 'ja'}
      backLabel={t('返回个人词汇')}
      backDisabled={removing}
      onBack={on.onBack}
    >
      <AwaitingIndicator active={loading} />
      {detail && (
        <View className="gap-3">
          <View className={cn('mb-3 gap-2 rounded-group p-4', RAISED)}>
            <Text typography="subheading" weight="semibold">
              {detail.supportMeaning}
            </Text>
            {transcript && (
              <Text typography="prose" language="ja" className="text-ink-secondary">
                {transcript.targetText}
              </Text>
            )}
            {transcript?.supportTranslation ? (
              <Text typography="label" className="text-ink-tertiary">
                {transcript.supportTranslation}
              </Text>
            ) : null}
          </View>
          {transcript && (
            <AppButton variant="secondary" size="lg" onPress={() => on.onOpenClip(detail)}>
              {t('打开原 Clip 语境')}
            </AppButton>
          )}
          <AppButton variant="outline" size="lg" isDisabled={removing} onPress={on.onRemove}>
            {removing ? t('正在取消…') : t('取消收藏词汇')}
          </AppButton>
        </View>
      )}
      {error ? (
        <InlineNotice action={detail ? undefined : retryAction(on.onRetry)}>{error}</InlineNotice>
      ) : null}
    </SettingsPage>
  )
}
