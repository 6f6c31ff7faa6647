/*
 * Turns a press state into a style whose opacity comes from the shared press feedback.
 */
import { pressOpacity } from '@/ui/pressFeedback'

export const pressedStyle = ({ pressed }: { pressed: boolean }) => ({
  opacity: pressOpacity({ pressed }),
})
