/*
 * Holds the last jump it was given in state, so the title and the skipped count stay readable
 * after the parent clears `jump`. Visibility follows the prop while the words follow the state,
 * and the dialog closes only when the parent drops `jump` in answer to `onCancel` or `onConfirm`.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { Button } from '@/ui/Button'
import { PanelHeading } from '@/ui/Panel'
import { PanelWindow } from '@/ui/PanelWindow'
import { Text } from '@/ui/Text'
import type { PathJumpPrompt } from './model/lessonChoiceOutcome'

type LessonJumpDialogProps = { jump?: PathJumpPrompt; onCancel: () => void; onConfirm: () => void }

/** Asks before lessons are left behind. It is open while there is a jump. */
export function LessonJumpDialog({ jump, onCancel, onConfirm }: LessonJumpDialogProps) {
  // It keeps its words while it fades out.
  const [shown, setShown] = useState(jump)
  // Setting state during render makes React run the component again before it paints, so a new
  // jump doesn't flash the old title. The comparison ends that second pass, and an undefined
  // `jump` leaves the old words in place.
  if (jump && jump !== shown) setShown(jump)
  // True only before the first jump. After that the window stays mounted and is merely hidden.
  if (!shown) return null
  const title = t('跳到「{{lesson}}」？', { lesson: shown.title })
  return (
    <PanelWindow
      visible={jump !== undefined}
      label={title}
      scrimLabel={t('取消')}
      onClose={onCancel}
      testID="course-lesson-jump-dialog"
    >
      <PanelHeading title={title} onClose={onCancel}>
        <Text typography="detail" className="text-ink-secondary">
          {shown.skippedCount > 0
            ? t('将跳过前面 {{count}} 节还没学的课。你随时可以回来补学。', {
                count: shown.skippedCount,
              })
            : t('从选中的课节开始。')}
        </Text>
      </PanelHeading>
      <View className="flex-row gap-2.5">
        <Button
          testID="course-lesson-jump-cancel"
          variant="secondary"
          size="lg"
          className="flex-1"
          onPress={onCancel}
        >
          <Text>{t('取消')}</Text>
        </Button>
        <Button
          testID="course-lesson-jump-confirm"
          size="lg"
          className="flex-1"
          onPress={onConfirm}
        >
          <Text weight="bold">{t('确认跳转')}</Text>
        </Button>
      </View>
    </PanelWindow>
  )
}
