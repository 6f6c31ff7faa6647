import { memo } from 'react'
import { View } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { Image } from '@/platform/image'
import type { Picture } from '@/platform/image/contract'
import { playbackTickStep, playbackWavePath } from '@/ui/clip-geometry/clipGeometry'
import { PLAYBACK_WINDOW_PRESENTATION as LOOK } from '@/ui/clip-geometry/clipPresentation'
import { Text } from '@/ui/Text'
import { useThemeColor } from '@/ui/theme/activeTheme'
import { minutesAndSeconds, toPixels } from './timelineScale'
import type { Span } from './WindowEdit'

type TracksProps = { durationMs: number; samples: readonly number[]; frames: readonly Picture[] }

type TimelineProps = TracksProps & {
  window: Span
  subtitle?: Span & { text: string }
  /** Where time 0 stands in the view. */
  originX: number
}

const RULER_HEIGHT = 16
const WAVE_HEIGHT = LOOK.waveHeight + LOOK.waveBaseline

/** Ruler, pictures, sound and subtitle of a clip, with its window. It takes no touches. */
export function Timeline({ window, subtitle, originX, ...tracks }: TimelineProps) {
  return (
    <View
      aria-hidden
      className="pointer-events-none"
      style={{ width: toPixels(tracks.durationMs), transform: [{ translateX: originX }] }}
    >
      <Tracks {...tracks} />
      <Selection {...window} />
      {subtitle && (
        <View
          className="mt-0.5 h-5 justify-center rounded-tag bg-danger px-1.5"
          style={{
            left: toPixels(subtitle.startMs),
            width: Math.max(LOOK.pxPerSecond, toPixels(subtitle.endMs - subtitle.startMs)),
          }}
        >
          <Text
            typography="micro"
            language="ja"
            numberOfLines={1}
            className="text-danger-foreground"
          >
            {subtitle.text}
          </Text>
        </View>
      )}
    </View>
  )
}

/** Hundreds of views for a long film, and none of them changes while a finger moves. */
const Tracks = memo(function Tracks({ durationMs, samples, frames }: TracksProps) {
  const ink = useThemeColor('ink')
  const stepMs = playbackTickStep() * 1000
  const ticks = Math.floor(durationMs / stepMs + 0.5) + 1
  return (
    <>
      <View style={{ height: RULER_HEIGHT }}>
        {Array.from({ length: ticks }, (_, index) => (
          <Tick key={index} ms={index * stepMs} labelled={index % 2 === 0} />
        ))}
      </View>
      <View className="flex-row overflow-hidden bg-rule" style={{ height: LOOK.trackHeight }}>
        {frames.map((picture, second) => (
          <Image
            key={second}
            source={picture}
            fit="cover"
            style={{ width: LOOK.pxPerSecond, height: LOOK.trackHeight }}
          />
        ))}
      </View>
      <View className="bg-rule" style={{ height: WAVE_HEIGHT }}>
        {samples.length > 0 && (
          <Svg width={toPixels(durationMs)} height={WAVE_HEIGHT}>
            <Path d={playbackWavePath(samples, LOOK.pxPerSecond, WAVE_HEIGHT)} fill={ink} />
          </Svg>
        )}
      </View>
    </>
  )
})

function Tick({ ms, labelled }: { ms: number; labelled: boolean }) {
  const left = toPixels(ms)
  if (!labelled) return <View className="absolute top-2 size-px bg-ink" style={{ left }} />
  return (
    <Text
      typography="micro"
      className="absolute -ml-6 w-12 text-center tabular-nums text-ink-tertiary"
      style={{ left }}
    >
      {minutesAndSeconds(ms)}
    </Text>
  )
}

function Selection({ startMs, endMs }: Span) {
  return (
    <View
      className="absolute flex-row"
      style={{ top: RULER_HEIGHT, left: toPixels(startMs) - LOOK.ear, height: LOOK.trackHeight }}
    >
      <Ear side="left" />
      <View
        className="border-ink"
        style={{
          width: toPixels(endMs - startMs),
          borderTopWidth: LOOK.selectionBorder,
          borderBottomWidth: LOOK.selectionBorder,
        }}
      />
      <View
        className="absolute top-1 h-4 items-center justify-center bg-ink/70"
        style={{ left: LOOK.ear, width: LOOK.durationBadge }}
      >
        <Text className="text-[9px] leading-3 tabular-nums text-canvas">
          {minutesAndSeconds(endMs - startMs)}
        </Text>
      </View>
      <Ear side="right" />
    </View>
  )
}

function Ear({ side }: { side: 'left' | 'right' }) {
  const corners =
    side === 'left'
      ? { borderTopLeftRadius: LOOK.earRadius, borderBottomLeftRadius: LOOK.earRadius }
      : { borderTopRightRadius: LOOK.earRadius, borderBottomRightRadius: LOOK.earRadius }
  return (
    <View
      testID={`playback-window-${side}-handle`}
      className="items-center justify-center bg-ink"
      style={[{ width: LOOK.ear }, corners]}
    >
      <View className="bg-canvas" style={{ width: LOOK.earGrip, height: LOOK.earGripHeight }} />
    </View>
  )
}
