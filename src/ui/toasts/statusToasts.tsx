import { Toast, useToast, type ToastManager } from 'heroui-native/toast'
import { useCallback, useMemo, type ReactElement, type ReactNode } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { noticeMotion } from '@/platform/notice-motion'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { statusBody } from './StatusBody'
import type { PresentNotice, StatusNoticeRequest } from './statusNotice'

const { networkNotice } = nativeVisualTokens

export const { noticeEnter, noticeRestore, createNoticeExit } =
  noticeMotion.createNoticeMotion(networkNotice)

/** Ends the notice that is on the screen, if there is one. */
let releaseCurrent: (() => void) | null = null

/** Shows a short status at the top, in place of the one that is there. Returns what ends it early. */
export function presentStatusNotice(
  toast: ToastManager,
  { label, duration, kind, replay = false }: StatusNoticeRequest,
): () => void {
  const body = statusBody(label, kind)
  releaseCurrent?.()

  const exit = createNoticeExit(replay)
  let isVisible = true
  const leave = () => {
    isVisible = false
    const wasCurrent = releaseCurrent === release
    if (wasCurrent) releaseCurrent = null
    return wasCurrent
  }
  const release = () => {
    if (!isVisible || !leave()) return
    exit.hideImmediately()
    toast.hide('all')
  }
  releaseCurrent = release

  toast.show({
    duration,
    onHide: leave,
    component: (props) => (
      <Toast
        {...props}
        placement={networkNotice.placement}
        isSwipeable={false}
        isAnimatedStyleActive={false}
        background={null}
        animation={{
          entering: { top: replay ? noticeRestore : noticeEnter },
          exiting: { top: exit.animation },
        }}
        className={`overflow-visible rounded-none bg-transparent p-0 shadow-none ${
          kind === undefined ? 'items-center' : 'items-stretch'
        }`}
      >
        {body}
      </Toast>
    ),
  })
  return release
}

/** The same, through the toasts that stand above the calling component. */
export function usePresentNotice(): PresentNotice {
  const { toast } = useToast()
  return useCallback((request) => presentStatusNotice(toast, request), [toast])
}

/** For the component kit's provider: where notices stand, and that they never catch a touch. */
export function useStatusToastConfiguration() {
  const { width, height } = useWindowDimensions()
  const { top } = useSafeAreaInsets()
  const offset = width > height ? networkNotice.landscapeTop : networkNotice.portraitTop
  return useMemo(
    () => ({
      contentWrapper: statusToastContent,
      insets: { top: top + offset, left: 0, right: 0 },
    }),
    [top, offset],
  )
}

export function statusToastContent(children: ReactNode): ReactElement {
  return <View className="pointer-events-none flex-1">{children}</View>
}
