// What becomes of a released sheet. All of it runs on the interface thread.
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

const SHEET = nativeVisualTokens.clipActionSheet

/** Whether the drag dismisses the sheet. Speeds are points a second, positive downwards. */
export function releaseActionSheet(
  offset: number,
  height: number,
  velocityX: number,
  velocityY: number,
): boolean {
  'worklet'
  if (height <= 0 || velocityY < 0) return false
  const projected = offset + velocityY * SHEET.velocityProjectionSeconds
  const flung = Math.abs(velocityX) < velocityY && velocityY > SHEET.hideVelocity
  const pulledFar = offset > height * SHEET.hiddenRatio
  return Math.abs(projected) / height > SHEET.hiddenRatio && (flung || pulledFar)
}

/** How long the sheet takes to come to rest: the faster the finger was, the shorter. */
export function actionSheetSettleMs(
  distance: number,
  velocity: number,
  parentWidth: number,
  parentHeight: number,
): number {
  'worklet'
  if (distance === 0 || parentWidth <= 0 || parentHeight <= 0) return 0
  const half = parentWidth / 2
  const share = Math.min(1, Math.abs(distance) / parentWidth)
  const influence = half + Math.sin((share - 0.5) * SHEET.settleDistanceInfluence) * half
  const duration =
    velocity === 0
      ? Math.trunc((Math.abs(distance) / parentHeight + 1) * SHEET.settleBaseMs)
      : Math.round(Math.abs(influence / velocity) * 1000) * SHEET.settleVelocityMultiplier
  return Math.min(duration, SHEET.settleMaxMs)
}

export function actionSheetSettleCurve(value: number): number {
  'worklet'
  return 1 + (value - 1) ** 5
}
