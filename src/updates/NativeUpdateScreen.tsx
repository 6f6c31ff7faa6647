/*
 * Draws the blocking screen of a forced update from its props alone. It has no way to dismiss it:
 * the learner can update, copy the link after a try, or check again. Each press goes to the
 * caller, whose new `link` and `rechecking` values change the buttons on the next render.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { GateDialog, GateDialogAction } from '@/ui/startup/GateDialog'
import { Text } from '@/ui/Text'
import { UpdateLinkNotice } from './UpdateLinkNotice'
import type { UpdateLinkStatus } from './useUpdateLink'

export type NativeUpdateScreenProps = {
  /** In the server's words. */
  description?: string
  /**
   * Shown only together with `hasUpdateUrl`; otherwise the button that carries it isn't drawn.
   */
  updateLabel: string
  /** Without one the learner can only look again later. */
  hasUpdateUrl: boolean
  /**
   * Any status but 'untried' brings the notice and the copy button, provided there is an address;
   * 'copied' also changes the button's label.
   */
  link: UpdateLinkStatus
  /**
   * Marks the last button as busy and changes its label; the other buttons stay as they are.
   */
  rechecking: boolean
  onUpdate: () => void
  onCopyLink: () => void
  /**
   * Has to work in every state, since this button is drawn without any condition and may be the
   * only one.
   */
  onRecheck: () => void
}

/** Takes the application's place when the installed version is no longer supported. */
export function NativeUpdateScreen(props: NativeUpdateScreenProps) {
  const { description, hasUpdateUrl, link, rechecking } = props
  useTranslation()
  const offersCopy = hasUpdateUrl && link !== 'untried'
  // A description that is missing or only white space gives way to the standard sentence, so the
  // screen doesn't stand there without a reason.
  return (
    <GateDialog testID="native-force-update-screen" label={t('需要更新后继续使用')}>
      <View className="gap-2 px-5 py-5">
        <Text typography="title" weight="semibold" className="text-center" role="heading">
          {t('需要更新后继续使用')}
        </Text>
        <Text typography="footnote" className="text-center text-ink-secondary">
          {description?.trim() || t('当前安装包版本已停止支持，请先更新到最新版再继续学习。')}
        </Text>
        <Text typography="caption" className="text-center text-ink-tertiary">
          {t('学习记录与账号已安全保留')}
        </Text>
        {offersCopy && <UpdateLinkNotice />}
      </View>
      {offersCopy && (
        <GateDialogAction
          label={link === 'copied' ? t('已复制链接') : t('复制下载链接')}
          done={link === 'copied'}
          onPress={props.onCopyLink}
        />
      )}
      {hasUpdateUrl && <GateDialogAction label={props.updateLabel} onPress={props.onUpdate} />}
      <GateDialogAction
        label={rechecking ? t('正在重新检查…') : t('重新检查')}
        busy={rechecking}
        onPress={props.onRecheck}
      />
    </GateDialog>
  )
}
