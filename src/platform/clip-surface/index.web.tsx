import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'
import { WindowPlayer } from './browser/WindowPlayer'
import type { ClipSurface, ClipSurfaceEvents } from './contract'

export const NativeClipSurface: ClipSurface = (props) => {
  const { configuration, active, paused, playbackRate, style, testID } = props
  const stage = useRef<HTMLDivElement>(null)
  const player = useRef<WindowPlayer>(null)

  const latestEvents = useRef<ClipSurfaceEvents>(props)
  useLayoutEffect(() => {
    latestEvents.current = props
  })

  const open = useEffectEvent(
    () => new WindowPlayer(stage.current!, configuration, () => latestEvents.current),
  )
  const content = JSON.stringify(configuration)
  useEffect(() => {
    const opened = open()
    player.current = opened
    return () => opened.close()
  }, [content])
  useEffect(() => {
    player.current?.control({ active, paused, playbackRate })
  }, [content, active, paused, playbackRate])

  return (
    <View testID={testID} style={[style, { pointerEvents: 'none' }]} aria-hidden>
      <div ref={stage} style={{ position: 'absolute', inset: 0 }} />
    </View>
  )
}
