import { useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import { View } from 'react-native'
import type { ViewProps } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { keepTouch } from '@/platform/feed-pager'
import { AppButton } from '@/ui/AppButton'
import { PLAYBACK_WINDOW_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import { useHapticScope } from '@/ui/haptics'
import { FieldError } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { SaveOverlay } from './SaveOverlay'
import { Timeline } from './Timeline'
import { minutesAndSeconds, toPixels } from './timelineScale'
import { useClipMedia } from './useClipMedia'
import { WindowEdit, isDirty, timelineDuration } from './WindowEdit'
import type { EditedClip, WindowEditState } from './WindowEdit'

export type PlaybackWindowEditorProps = EditedClip & {
  /** May be empty until it is known. */
  sourceUri?: string
  feedbackEnabled?: boolean
  playheadMs?: number
  subtitle?: { text: string; startMs: number; endMs: number }
}

/** Trims the part of a clip's media that the feed plays, on a timeline under a fixed playhead. */
export function PlaybackWindowEditor(props: PlaybackWindowEditorProps) {
  useTranslation()
  const [viewWidth, setViewWidth] = useState(0)
  const { edit, state } = useWindowEdit(props, viewWidth)
  const media = useClipMedia(props.sourceUri)
  const { window, scrollMs, activity, error, showsFailure } = state
  const disabled = activity !== 'idle' || showsFailure
  const touches = useTimelineTouches(edit, { accepts: !disabled })
  const nothingToDo = disabled || !isDirty(state)
  return (
    <View testID="playback-window-editor" className="gap-2 bg-canvas px-page pb-7 pt-2">
      <View className="flex-row items-center justify-between">
        <Text role="heading" aria-level={2} typography="label" weight="semibold">
          {t('调整播放窗')}
        </Text>
        <AppButton
          variant="ghost"
          size="sm"
          className="-mr-3 min-w-0"
          isDisabled={disabled}
          onPress={() => edit.restore({ thenClose: true })}
        >
          {t('关闭')}
        </AppButton>
      </View>
      <View
        className="-mx-page overflow-hidden"
        onLayout={({ nativeEvent }) => setViewWidth(nativeEvent.layout.width)}
      >
        <Timeline
          {...media}
          durationMs={timelineDuration(props)}
          window={window}
          subtitle={props.subtitle}
          originX={viewWidth / 2 - toPixels(scrollMs)}
        />
        <View
          className="absolute inset-y-0 left-1/2 bg-ink"
          style={{ width: PLAYBACK_WINDOW_PRESENTATION.playhead }}
        />
        <View
          testID="playback-window-timeline"
          className="absolute inset-0 web:cursor-grab web:touch-none web:select-none"
          {...touches}
        />
      </View>
      <View className="flex-row flex-wrap items-baseline justify-between gap-x-3">
        <Text typography="detail" weight="medium" className="tabular-nums">
          {minutesAndSeconds(window.startMs)} – {minutesAndSeconds(window.endMs)}
        </Text>
        <Text aria-live="polite" typography="caption" className="text-ink-tertiary">
          {statusText(state)}
        </Text>
      </View>
      {error && !showsFailure && <FieldError>{error}</FieldError>}
      <View className="flex-row gap-3">
        <AppButton
          variant="outline"
          className="flex-1"
          accessibilityLabel={t('恢复已保存区间')}
          isDisabled={nothingToDo}
          onPress={() => edit.restore({ thenClose: false })}
        >
          {t('恢复')}
        </AppButton>
        <AppButton className="flex-1" isDisabled={nothingToDo} onPress={() => edit.save()}>
          {t(activity === 'save' ? '保存中' : '保存')}
        </AppButton>
      </View>
      {(activity === 'save' || showsFailure) && (
        <SaveOverlay
          failure={showsFailure ? error : null}
          onRetry={() => edit.save()}
          onDismiss={() => edit.dismissFailure()}
        />
      )}
    </View>
  )
}

function statusText(state: WindowEditState): string {
  if (state.activity === 'save') return t('保存中')
  if (state.saved) return t('播放区间已保存')
  return t(isDirty(state) ? '有未保存的调整' : '拖动两端调整，保存后生效')
}

function useWindowEdit(props: PlaybackWindowEditorProps, viewWidth: number) {
  const { feedbackEnabled = true, playheadMs } = props
  const host = { ...props, viewWidth, haptics: useHapticScope(feedbackEnabled) }
  const [edit] = useState(() => new WindowEdit(host))
  useLayoutEffect(() => edit.setHost(host))
  useLayoutEffect(() => {
    if (playheadMs !== undefined) edit.follow(playheadMs)
  }, [edit, playheadMs])
  useEffect(() => () => edit.endDrag(), [edit])
  return { edit, state: useSyncExternalStore(edit.store.subscribe, edit.store.getSnapshot) }
}

/** Once it has a touch it keeps it: the pager around it would take the sideways drag. */
function useTimelineTouches(edit: WindowEdit, { accepts }: { accepts: boolean }): ViewProps {
  const left = useRef(0)
  return {
    onStartShouldSetResponder: () => accepts,
    onMoveShouldSetResponder: () => accepts,
    onResponderTerminationRequest: () => false,
    onResponderGrant({ nativeEvent: { pageX, locationX } }) {
      keepTouch()
      left.current = pageX - locationX
      edit.touchDown(locationX)
      return true // on a phone, keeps native scroll views from it too
    },
    onResponderMove: ({ nativeEvent }) => edit.touchMove(nativeEvent.pageX - left.current),
    onResponderRelease: () => edit.release(),
    onResponderTerminate: () => edit.endDrag(),
  }
}
