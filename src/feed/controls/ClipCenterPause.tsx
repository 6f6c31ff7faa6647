/*
 * Turns touches and accessibility actions on the picture into two callbacks, toggle and hold. It
 * keeps no play state of its own: the playing prop picks the spoken label and whether the play
 * artwork is drawn, so the caller has to update it after onToggle. The artwork ignores touches,
 * which leaves them to the press surface.
 */
import { StyleSheet, View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { NativeClipPressSurface } from '@/platform/clip-press-surface'
import type { Rectangle } from '@/ui/clip-geometry/clipGeometry'
import { ClipPlayArtwork } from './ClipPlayArtwork'

export type ClipCenterPauseProps = {
  playing: boolean
  enabled?: boolean
  onToggle?: () => void
  /**
   * Without it holding is switched off, and the long press is not offered as an accessibility
   * action.
   */
  onLongPress?: () => void
  /** Where the picture is. Without it: everywhere. */
  frame?: Rectangle
}

/** Lies over the picture: a tap pauses and resumes, a hold asks for more. */
export function ClipCenterPause({
  playing,
  enabled = true,
  onToggle,
  onLongPress,
  frame,
}: ClipCenterPauseProps) {
  useTranslation()
  // Checks enabled itself, because accessibility actions arrive here too and not just taps.
  const toggle = () => {
    if (enabled) onToggle?.()
  }
  const hold = () => {
    if (enabled) onLongPress?.()
  }
  return (
    <NativeClipPressSurface
      testID="clip-video-press"
      accessible
      role="button"
      aria-label={playing ? t('暂停视频') : t('播放视频')}
      aria-disabled={!enabled}
      accessibilityActions={[
        { name: 'activate' },
        ...(onLongPress ? [{ name: 'longpress', label: t('更多') }] : []),
      ]}
      interactionEnabled={enabled}
      holdEnabled={enabled && onLongPress !== undefined}
      onTap={toggle}
      onAccessibilityTap={toggle}
      onHold={hold}
      onAccessibilityAction={({ nativeEvent: { actionName } }) => {
        if (actionName === 'activate') toggle()
        if (actionName === 'longpress') hold()
      }}
      style={frame ? [{ position: 'absolute' }, frame] : StyleSheet.absoluteFill}
    >
      <View
        className="absolute inset-0 items-center justify-center"
        style={{ pointerEvents: 'none' }}
      >
        {!playing && <ClipPlayArtwork />}
      </View>
    </NativeClipPressSurface>
  )
}
