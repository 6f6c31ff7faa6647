import type * as Runtime from '@rive-app/canvas'
import wasm from '@rive-app/canvas/rive.wasm'
import { Asset } from 'expo-asset'
import { useEffect, useRef } from 'react'
import type { AnimatedArtwork, AnimationViewProps } from './contract'

type Loaded = { runtime: typeof Runtime; buffer: ArrayBuffer }

export const animatedArtwork: AnimatedArtwork = {
  async load(source): Promise<Loaded> {
    const [runtime, response] = await Promise.all([
      loadRuntime(),
      fetch(Asset.fromModule(source).uri),
    ])
    if (!response.ok) throw new Error(`No animation: HTTP ${response.status}`)
    return { runtime, buffer: await response.arrayBuffer() }
  },
  AnimationView,
}

/** Weighs more than most screens, so it comes with the first animation. */
async function loadRuntime(): Promise<Loaded['runtime']> {
  const runtime = await import('@rive-app/canvas')
  // Left alone, it fetches itself from a server of its makers.
  runtime.RuntimeLoader.setWasmUrl(Asset.fromModule(wasm).uri)
  runtime.RuntimeLoader.setWasmFallbackUrl(null)
  await runtime.RuntimeLoader.awaitInstance()
  return runtime
}

/** Browsers draw at the speed of the screen, whatever `frameRate` says. */
function AnimationView({ file, stateMachine, onReady, onError }: AnimationViewProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const callbacks = useRef({ onReady, onError })
  useEffect(() => {
    if (!canvas.current) return
    const { runtime, buffer } = file as Loaded
    const animation = new runtime.Rive({
      canvas: canvas.current,
      buffer,
      stateMachine,
      autoplay: false,
      autoBind: false,
      layout: new runtime.Layout({ fit: runtime.Fit.Contain }),
      onLoad() {
        animation.resizeDrawingSurfaceToCanvas()
        callbacks.current.onReady(async () => animation.play(stateMachine))
      },
      onLoadError: () => callbacks.current.onError(),
    })
    return () => animation.cleanup()
  }, [file, stateMachine])
  return <canvas ref={canvas} style={{ position: 'absolute', width: '100%', height: '100%' }} />
}
