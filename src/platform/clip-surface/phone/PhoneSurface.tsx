import { VideoView } from 'expo-video'
import type { VideoPlayer } from 'expo-video'
import { use, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { PageDistance } from '../../feed-pager/phone/pageDistance'
import type { ClipSurface, ClipSurfaceConfiguration, ClipSurfaceEvents } from '../contract'
import { LoopedVideo } from './LoopedVideo'

type Size = { width: number; height: number }

export const PhoneSurface: ClipSurface = (props) => {
  const { configuration, active, paused, playbackRate, style, testID } = props
  const distance = use(PageDistance)
  const video = useRef<LoopedVideo>(null)
  const [screen, setScreen] = useState<{ player?: VideoPlayer; count: number }>({ count: 0 })
  const [picture, setPicture] = useState<Size>()
  const [band, setBand] = useState<Size>()

  const latestEvents = useRef<ClipSurfaceEvents>(props)
  useLayoutEffect(() => {
    const onGeometry = (size: Size) => {
      setPicture(size)
      props.onGeometry?.(size)
    }
    latestEvents.current = { ...props, onGeometry }
  })

  const show = (player?: VideoPlayer) => setScreen(({ count }) => ({ player, count: count + 1 }))
  const open = useEffectEvent(
    () => new LoopedVideo(configuration, () => latestEvents.current, show),
  )
  const content = JSON.stringify(configuration)
  useEffect(() => {
    const opened = open()
    video.current = opened
    return () => opened.close()
  }, [content])
  useEffect(() => {
    video.current?.control({ active, paused, playbackRate, distance })
  }, [content, active, paused, playbackRate, distance])

  return (
    <View
      testID={testID}
      style={[style, styles.surface]}
      aria-hidden
      accessibilityIgnoresInvertColors // or Smart Invert shows a negative
    >
      <View
        style={[styles.band, bandOf(picture, configuration)]}
        onLayout={({ nativeEvent: { layout } }) => setBand(layout)}
      >
        {screen.player && (
          <VideoView
            key={screen.count} // each player's first frame is told by a view of its own
            player={screen.player}
            // Its own fits leave out nothing but what doesn't fit. Android also waits with the first
            // frame for the view to have the picture's ratio, unless it may distort it.
            contentFit="fill"
            nativeControls={false}
            allowsPictureInPicture={false}
            // Or an iPhone offers to select the text in a paused picture.
            allowsVideoFrameAnalysis={false}
            // Android's other surface can't be moved with a page, faded or cut.
            surfaceType="textureView"
            style={picture && band ? fit(picture, band, configuration) : StyleSheet.absoluteFill}
            onFirstFrameRender={() => video.current?.frameIsShown()}
          />
        )}
      </View>
    </View>
  )
}

/** A landscape picture stands in its band, a portrait one fills the surface. */
function bandOf(picture: Size | undefined, configuration: ClipSurfaceConfiguration) {
  const isPortrait = picture && picture.width < picture.height
  const { foregroundTop, foregroundHeight } = configuration
  return isPortrait
    ? { top: 0, height: '100%' as const }
    : { top: percent(foregroundTop), height: percent(foregroundHeight) }
}

/** Lets the part of the picture above the crop cover the band. */
function fit(picture: Size, band: Size, { sourceBottomCrop }: ClipSurfaceConfiguration) {
  const kept = 1 - sourceBottomCrop
  const scale = Math.max(band.width / picture.width, band.height / (picture.height * kept))
  const [width, height] = [picture.width * scale, picture.height * scale]
  const left = (band.width - width) / 2
  const top = (band.height - height * kept) / 2
  return { position: 'absolute', width, height, left, top } as const
}

const percent = (share: number) => `${share * 100}%` as const

const styles = StyleSheet.create({
  surface: { pointerEvents: 'none' },
  band: { position: 'absolute', width: '100%', overflow: 'hidden' },
})
