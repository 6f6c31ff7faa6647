/*
 * Lists the looks of the notice components for the gallery. Each state is a function that renders
 * its examples on demand, with actions that do nothing when pressed.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import {
  FieldError,
  InlineNotice,
  MediaFailure,
  NoticeButton,
  NoticeLink,
  StatusNotice,
} from './notices'

/**
 * A function, so that the label is translated when a state is rendered and not once when the
 * module loads.
 */
const retry = () => ({ label: t('重试'), onPress: () => {} })

export const noticeStates: ComponentStates = {
  name: 'Notices',
  states: {
    buttons: () => (
      <View className="gap-3">
        <NoticeButton {...retry()} />
        <NoticeButton {...retry()} outline />
        <NoticeButton {...retry()} disabled />
        <NoticeLink {...retry()} />
      </View>
    ),
    'field error': () => <FieldError>{t('加载失败，请重试')}</FieldError>,
    'inline, by tone': () => (
      <View className="gap-3">
        <InlineNotice action={retry()}>{t('加载失败，请重试')}</InlineNotice>
        <InlineNotice tone="success">{t('已连接网络')}</InlineNotice>
        <InlineNotice tone="info">{t('请稍后重试。')}</InlineNotice>
      </View>
    ),
    // The second label is long on purpose, to show how the row grows when its text wraps.
    status: () => (
      <View className="gap-3">
        <StatusNotice icon="status.offline" label={t('没有网络连接')} action={retry()} />
        <StatusNotice
          icon="status.sync-pending"
          label="A status that says so much that it needs more than a single line"
        />
      </View>
    ),
    'over media': () => (
      <View className="h-44">
        <MediaFailure title={t('加载失败，请重试')} retry={retry()} />
      </View>
    ),
  },
}
