/** The longest time between the two taps of a double tap. */
const DOUBLE_TAP_MS = 300

/**
 * The button that leads on stays in its place while it says something new, and the second tap of a
 * double tap would skip what has just come. This goes by the times of the taps: a busy device may hand
 * one on when the new card has long been drawn.
 */
export function refuseSecondTaps(): void {
  let lastTap = -Infinity
  const refuse = (event: MouseEvent) => {
    const { detail, target, timeStamp } = event
    const isByKey = detail === 0
    if (isByKey || !(target as Element).closest('.action, footer > .link')) return
    if (timeStamp - lastTap >= DOUBLE_TAP_MS) {
      lastTap = timeStamp
    } else {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  addEventListener('click', refuse, { capture: true })
}
