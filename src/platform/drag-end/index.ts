import type { DragEnd } from './contract'

/** A phone takes the touch away from the control when a drag begins. */
export const dragEnd: DragEnd = { releasePress() {}, swallowClick() {} }
