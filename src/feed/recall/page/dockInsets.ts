import { COURSE_FEEDBACK } from '@/ui/courseFeedback'

/** The floating tab bar reaches over the lower edge of a feed's page. */
const TAB_BAR_CLEARANCE = 10

/** Around the buttons at the bottom of every page of a review. */
export const DOCK_INSETS = {
  paddingHorizontal: COURSE_FEEDBACK.side,
  paddingBottom: COURSE_FEEDBACK.bottom + TAB_BAR_CLEARANCE,
}
