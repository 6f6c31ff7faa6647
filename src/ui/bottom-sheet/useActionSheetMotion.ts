/*
 * Drives a sheet's vertical offset from two sides, the isOpen property and a pan gesture, through
 * one shared value. An effect slides the sheet in once its height is known, and out when isOpen
 * turns false. A released drag slides it to rest by itself and, if it hides, asks the caller to
 * close; the effect then finds the sheet already down and only reports that it has closed.
 */
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react'
import { useWindowDimensions } from 'react-native'
import { useNativeGesture, usePanGesture } from 'react-native-gesture-handler'
import { Easing, cancelAnimation, useSharedValue, withTiming } from 'react-native-reanimated'
import type { SharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { dragEnd } from '@/platform/drag-end'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import {
  actionSheetSettleCurve,
  actionSheetSettleMs,
  releaseActionSheet,
} from './actionSheetRelease'
import type { BottomSheetProps } from './BottomSheet'

type Sheet = Pick<BottomSheetProps, 'isOpen' | 'draggable' | 'onRequestClose' | 'onClosed'> & {
  testID?: string
  /** 0 until it is measured. */
  height: number
  /** How far its content is scrolled. */
  scrollY: SharedValue<number>
}

const { enterMs, exitMs, enterCurve, exitCurve } = nativeVisualTokens.clipActionSheet
const { swallowClick } = dragEnd
const ENTER = { duration: enterMs, easing: Easing.bezier(...enterCurve) }
const EXIT = { duration: exitMs, easing: Easing.bezier(...exitCurve) }

/** Moves the sheet in and out, and with the finger. Its offset is 0 when it is fully open. */
export function useActionSheetMotion(sheet: Sheet) {
  const { isOpen, draggable = true, height, scrollY } = sheet
  const { width: windowWidth, height: windowHeight } = useWindowDimensions()
  const { finishClosing, requestClose } = useReports(sheet)
  // A whole window down, which keeps the sheet out of sight until the effect can place it at its
  // own height.
  const offset = useSharedValue(windowHeight)
  const closing = useSharedValue(false)
  const dragOrigin = useSharedValue(0)
  const scrollOrigin = useSharedValue(0)
  // The direction last acted on. Without it, a change of height while the sheet is open would
  // start the slide again.
  const movedTo = useRef<'open' | 'closed' | null>(null)

  useEffect(() => {
    // A sheet closed before it was measured has nothing to animate and is reported at once. While
    // isOpen is true, finishClosing does nothing.
    if (height === 0) return finishClosing()
    closing.set(!isOpen)
    const state = isOpen ? 'open' : 'closed'
    if (movedTo.current === state) return
    if (movedTo.current === null) offset.set(height)
    movedTo.current = state
    if (isOpen) return offset.set(withTiming(0, ENTER))
    // A drag has already carried it all the way down.
    if (offset.get() >= height) return finishClosing()
    offset.set(
      withTiming(height, EXIT, (finished) => {
        // An animation that is cancelled or replaced ends with finished false, so a sheet opened
        // again on its way out is not reported as closed.
        if (finished) scheduleOnRN(finishClosing)
      }),
    )
  }, [isOpen, height, offset, closing, finishClosing])
  useEffect(() => () => cancelAnimation(offset), [offset])

  const scroll = useNativeGesture()
  const pan = usePanGesture({
    testID: sheet.testID && `${sheet.testID}-pan`,
    enabled: isOpen && draggable,
    maxPointers: 1,
    simultaneousWith: scroll,
    // Not at touch-down: a tap on the moving sheet would leave it hanging half-way.
    onActivate() {
      'worklet'
      cancelAnimation(offset)
      dragOrigin.set(offset.get())
      scrollOrigin.set(0)
    },
    onUpdate({ translationY }) {
      'worklet'
      // On its way out, the sheet no longer follows the finger.
      if (closing.get()) return
      // While the content is scrolled and the sheet fully open, the finger's travel belongs to the
      // content and is noted for subtraction. If the content reaches its top after 120 points,
      // then at 150 the sheet stands at 0 + 150 - 120 = 30, without a jump.
      if (scrollY.get() > 0 && offset.get() <= 0) scrollOrigin.set(translationY)
      else offset.set(Math.max(0, dragOrigin.get() + translationY - scrollOrigin.get()))
    },
    onDeactivate({ canceled, velocityX, velocityY }) {
      'worklet'
      const easing = actionSheetSettleCurve
      if (canceled) {
        if (!closing.get()) offset.set(withTiming(0, { duration: enterMs, easing }))
        return
      }
      scheduleOnRN(swallowClick)
      const hides = releaseActionSheet(offset.get(), height, velocityX, velocityY)
      closing.set(hides)
      const target = hides ? height : 0
      const distance = target - offset.get()
      const duration = actionSheetSettleMs(distance, velocityY, windowWidth, windowHeight)
      offset.set(
        withTiming(target, { duration, easing }, (finished) => {
          // The caller is asked only once the sheet is down, so its answer needs no second slide.
          if (finished && hides) scheduleOnRN(requestClose)
        }),
      )
    },
  })
  return { offset, pan, scroll }
}

/** A move reports to the caller as it is when the move ends, and to nobody once the sheet is gone. */
function useReports(sheet: Sheet) {
  const latest = useRef<Sheet | null>(null)
  // Without a dependency list this runs after every render, so the callbacks below can keep one
  // identity and still see the newest properties. Its cleanup leaves null behind on unmount, and a
  // late callback then does nothing.
  useLayoutEffect(() => {
    latest.current = sheet
    return () => {
      latest.current = null
    }
  })
  const finishClosing = useCallback(() => {
    if (latest.current?.isOpen === false) latest.current.onClosed?.()
  }, [])
  const requestClose = useCallback(() => latest.current?.onRequestClose(), [])
  return { finishClosing, requestClose }
}
