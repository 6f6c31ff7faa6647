import { PanelWindow } from '@/ui/PanelWindow'
import { CourseSelectionOverlay, type StageSheetProps } from './CourseSelectionOverlay'

/** Asks over the path itself before the learner leaves a stage for one far ahead. */
export const StageJumpWindow = (sheet: Omit<StageSheetProps, 'Panel'>) => (
  <CourseSelectionOverlay Panel={PanelWindow} kind="jump" {...sheet} />
)
