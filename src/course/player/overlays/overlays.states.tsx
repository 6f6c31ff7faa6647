import type { ComponentStates } from '@/ui/gallery/componentStates'
import { CourseEntryLoader } from './CourseEntryLoader'
import { CourseExitConfirmation } from './CourseExitConfirmation'
import { CourseSaveNotice } from './CourseSaveNotice'

const nothing = () => {}

export const courseOverlayStates: ComponentStates = {
  name: 'CourseOverlays',
  states: {
    'opening a lesson': () => <CourseEntryLoader leaving={false} />,
    'leaving a lesson': () => (
      <CourseExitConfirmation
        open
        title="Say who you are"
        completed={3}
        total={8}
        onContinue={nothing}
        onExit={nothing}
      />
    ),
    'not saved': () => <CourseSaveNotice busy={false} onRetry={nothing} />,
    'saving again': () => <CourseSaveNotice busy onRetry={nothing} />,
  },
}
