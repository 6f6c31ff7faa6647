import { useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { ComponentRef } from 'react'
import { useWindowDimensions, View } from 'react-native'
import type { ClipTranscript } from '@/learning/content/ClipTranscript'
import { projectRecallTranscript } from '@/learning/recall/recallCues'
import { SubtitlePanel } from '@/playback/subtitles/SubtitlePanel'
import type { Size } from '@/ui/clip-geometry/clipGeometry'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { nextSubtitleFit, UNMEASURED_FIT } from './subtitleFit'

const { visibleOpacity, hiddenOpacity } = nativeVisualTokens.clipSurface

type RecallSubtitleProps = { transcript: ClipTranscript; showRuby?: boolean }

/** The line of a question, whole, and as large as the room that it is given lets it be. */
export function RecallSubtitle({ transcript, showRuby = true }: RecallSubtitleProps) {
  const { fontScale } = useWindowDimensions()
  const [box, setBox] = useState<Size>({ width: 0, height: 0 })
  const line = useMemo(
    () => projectRecallTranscript(transcript, { showRuby }),
    [transcript, showRuby],
  )
  return (
    <View
      className="pointer-events-none min-h-0 flex-1 overflow-hidden"
      onLayout={({ nativeEvent: { layout } }) => {
        const { width, height } = layout
        if (width !== box.width || height !== box.height) setBox({ width, height })
      }}
    >
      {box.width > 0 && box.height > 0 && (
        <FittedSubtitle
          key={[box.width, box.height, fontScale, showRuby].join(':')}
          transcript={line}
          box={box}
        />
      )}
    </View>
  )
}

function FittedSubtitle({ transcript, box }: { transcript: ClipTranscript; box: Size }) {
  const [fit, setFit] = useState(UNMEASURED_FIT)
  const { scale, measuredHeight, settled } = fit
  const content = useRef<ComponentRef<typeof View>>(null)
  const measure = () => {
    const height = content.current?.offsetHeight
    if (height) setFit((now) => nextSubtitleFit(now, { scale, height }, box))
  }
  // The last tries differ by less than a pixel, and bring no layout event: each measures itself.
  const measureTry = useEffectEvent(measure)
  useLayoutEffect(() => measureTry(), [scale])

  return (
    <View
      testID="recall-subtitle"
      aria-hidden={!settled}
      className="absolute left-0"
      style={{
        top: Math.max(0, (box.height - measuredHeight * scale) / 2),
        width: box.width / scale,
        opacity: settled ? visibleOpacity : hiddenOpacity,
        transformOrigin: 'top left',
        transform: [{ scale }],
      }}
    >
      <View ref={content} className="shrink-0" onLayout={measure}>
        <SubtitlePanel transcript={transcript} mode="target" showTargets />
      </View>
    </View>
  )
}
