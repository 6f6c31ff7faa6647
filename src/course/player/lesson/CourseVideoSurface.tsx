import { useMemo } from 'react'
import { NativeClipSurface } from '@/platform/clip-surface'
import type { ClipSurfaceConfiguration } from '@/platform/clip-surface/contract'
import { CLIP_MEDIA_PRESENTATION } from '@/ui/clip-geometry/clipPresentation'
import type { CourseVideoSelection } from '../host/CourseVideo'
import type { CourseVideoEvent } from '../host/protocol'

type CourseVideoSurfaceProps = CourseVideoSelection & {
  active: boolean
  revealed: boolean
  report(id: string, event: CourseVideoEvent): void
}

/** The video beneath the lesson page. Moving, pausing or slowing it never loads it anew. */
export function CourseVideoSurface({
  control,
  source,
  material,
  active,
  revealed,
  report,
}: CourseVideoSurfaceProps) {
  const configuration = useMemo(() => configurationOf({ source, material }), [source, material])
  const offsetMs = material && source.window ? material.startMs - source.window.startMs : 0
  const tell = (event: CourseVideoEvent) => report(control.id, event)
  return (
    <NativeClipSurface
      style={{ position: 'absolute', ...control.bounds }}
      configuration={configuration}
      contentRevealed={revealed}
      active={active}
      paused={control.paused || !revealed}
      playbackRate={control.rate}
      onStatus={({ state }) => tell({ kind: 'status', status: state })}
      onPosition={({ positionMs }) => tell({ kind: 'position', positionMs: positionMs + offsetMs })}
      onGeometry={(geometry) => tell({ ...geometry, kind: 'geometry' })}
      onFirstFrame={() => tell({ kind: 'frame' })}
      onFailure={() => tell({ kind: 'error' })}
      // The page then shows the video as paused, and one tap lets it go on.
      onOutsidePause={({ paused }) =>
        tell({ kind: 'status', status: paused ? 'paused' : 'playing' })
      }
    />
  )
}

function configurationOf({
  source,
  material,
}: Omit<CourseVideoSelection, 'control'>): ClipSurfaceConfiguration {
  const common = { uri: source.uri, headers: source.headers, foregroundTop: 0, foregroundHeight: 1 }
  if (!material) return { ...common, startMs: 0, loop: false, sourceBottomCrop: 0 }
  const { startMs, endMs } = source.window ?? material
  return {
    ...common,
    startMs,
    endMs,
    sourceBottomCrop: CLIP_MEDIA_PRESENTATION.sourceBottomCropRatio,
  }
}
