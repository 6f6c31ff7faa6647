/*
 * Gallery states for the overlays, each rendered with fixed props and no course state behind it.
 * The exit sheet needs a button and some state of its own to be opened; the notice and the loader
 * are drawn directly in boxes of a set height.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { CourseEntryLoader } from './CourseEntryLoader'
import { CourseExitConfirmation } from './CourseExitConfirmation'
import { CourseSaveNotice } from './CourseSaveNotice'

/**
 * Both answers merely close the sheet, so it can be opened again and again.
 */
function Leaving() {
  const [open, setOpen] = useState(false)
  const close = () => setOpen(false)
  return (
    <>
      <AppButton variant="secondary" onPress={() => setOpen(true)}>
        {t('退出')}
      </AppButton>
      <CourseExitConfirmation
        open={open}
        title="Say who you are"
        completed={3}
        total={8}
        onContinue={close}
        onExit={close}
      />
    </>
  )
}

/**
 * The notice is positioned absolutely and takes up no room itself, hence the box with a height.
 */
const notice = ({ busy }: { busy: boolean }) => (
  <View className="-mx-page h-20">
    <CourseSaveNotice busy={busy} onRetry={() => {}} />
  </View>
)

export const courseOverlayStates: ComponentStates = {
  name: 'CourseOverlays',
  states: {
    'leaving a lesson': () => <Leaving />,
    'not saved': () => notice({ busy: false }),
    'saving again': () => notice({ busy: true }),
  },
}

export const courseEntryLoaderStates: ComponentStates = {
  name: 'CourseEntryLoader',
  states: {
    'opening a lesson': () => (
      <View className="-mx-page h-[420px]">
        <CourseEntryLoader leaving={false} />
      </View>
    ),
  },
}
