import artwork from '../../../../assets/course-exit/bookmark-fox.png'

export const COURSE_EXIT = {
  artwork,
  artworkSize: 120,
  side: 24,
  top: 32,
  titleGap: 32,
  descriptionGap: 24,
  actionGap: 32,
  buttonGap: 16,
  actionHeight: 52,
  actionRadius: 16,
  bottom: 24,
  handleReserve: 24,
  /** For the texts, until they have been measured. */
  initialTextReserve: 120,
}

type Room = {
  windowHeight: number
  insets: { top: number; bottom: number }
  contentHeight?: number
}

/** As tall as its content, which scrolls where the window is too short for that. */
export function exitSheetHeight({ windowHeight, insets, contentHeight }: Room): number {
  const { top, artworkSize, titleGap, descriptionGap, initialTextReserve, actionGap } = COURSE_EXIT
  const { actionHeight, buttonGap, bottom, handleReserve } = COURSE_EXIT
  const question = top + artworkSize + titleGap + descriptionGap + initialTextReserve
  const answers = actionGap + 2 * actionHeight + buttonGap + bottom + insets.bottom
  return Math.min(windowHeight - insets.top, (contentHeight ?? question + answers) + handleReserve)
}
