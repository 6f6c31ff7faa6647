/*
 * Draws the offer of a new version as a dialog with a choice to put it off and, given an address,
 * one to update. The window brings the label and the closing, the body everything visible, both
 * from the same props. Neither keeps state: the caller acts on the callbacks and passes the link's
 * new status back in, which then brings up the notice and the copy button.
 */
import { ScrollView, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { DialogWindow } from '@/ui/DialogWindow'
import { DialogChoice, GateDialogAction } from '@/ui/startup/GateDialog'
import { Text } from '@/ui/Text'
import { UpdateLinkNotice } from './UpdateLinkNotice'
import type { UpdateLinkStatus } from './useUpdateLink'

export type NativeUpdateDialogProps = {
  /** A version, with or without its build number. */
  targetVersion: string
  /**
   * Missing or blank notes are replaced by a general sentence.
   */
  releaseNotes?: string
  /** On the update button. */
  updateText: string
  /** What a screen reader says for it. */
  updateLabel: string
  /**
   * When false, the update choice, the copy button and the link notice are all left out, whatever
   * `link` says.
   */
  hasUpdateUrl: boolean
  /**
   * 'untried' keeps the copy button away, 'copied' marks it as done, and with another status it
   * offers to copy.
   */
  link: UpdateLinkStatus
  onUpdate: () => void
  onCopyLink: () => void
  /**
   * Called by the choice to put the update off and also when the window itself asks to close, so
   * it must cope with both.
   */
  onDismiss: () => void
}

/** Offers a new version that the learner may put off. */
export function NativeUpdateDialog(props: NativeUpdateDialogProps) {
  // The window is open for as long as this component is mounted. To close it, the caller stops
  // rendering it in answer to `onDismiss`.
  return (
    <DialogWindow
      isOpen
      label={title(props.targetVersion)}
      onClose={props.onDismiss}
      className="w-confirmation-dialog max-w-full"
    >
      <NativeUpdateDialogBody {...props} />
    </DialogWindow>
  )
}

export function NativeUpdateDialogBody(props: NativeUpdateDialogProps) {
  const { releaseNotes, hasUpdateUrl, link } = props
  useTranslation()
  // Copying is the second way to the page, so it waits until the link has been tried.
  const offersCopy = hasUpdateUrl && link !== 'untried'
  return (
    <View
      testID="native-soft-update-dialog"
      className="shrink overflow-hidden rounded-notice-dialog border-[0.5px] border-card-rim bg-sheet"
    >
      <ScrollView className="grow-0" contentContainerClassName="gap-2 px-5 py-5">
        <Text typography="title" weight="semibold" className="text-center text-ink" role="heading">
          {title(props.targetVersion)}
        </Text>
        <Text typography="footnote" className="text-center text-ink-secondary">
          {releaseNotes?.trim() || t('包含体验优化与问题修复，建议更新获得更稳定的学习体验。')}
        </Text>
        {offersCopy && <UpdateLinkNotice />}
      </ScrollView>
      {offersCopy && (
        <GateDialogAction
          label={link === 'copied' ? t('已复制链接') : t('复制下载链接')}
          done={link === 'copied'}
          onPress={props.onCopyLink}
        />
      )}
      <View className="h-dialog-rule bg-rule" />
      <View className="flex-row">
        <DialogChoice label={t('稍后再说')} onPress={props.onDismiss} />
        {hasUpdateUrl && (
          <>
            <View className="w-dialog-rule bg-rule" />
            <DialogChoice
              primary
              label={props.updateText}
              spokenLabel={props.updateLabel}
              onPress={props.onUpdate}
            />
          </>
        )}
      </View>
    </View>
  )
}

/**
 * Drops a build number at the end: "1.4.0 (27)" becomes "1.4.0". Only digits in brackets count, so
 * "1.4.0 (beta)" stays whole. If nothing is left, as with "(27)" or an empty text, the heading
 * names no version.
 */
function title(targetVersion: string): string {
  const version = targetVersion.replace(/\s*\(\d+\)\s*$/, '').trim()
  return version ? t('发现新版本 {{version}}', { version }) : t('版本更新')
}
