import { PRESSES } from './mediaElements'

/**
 * Plays the video. Where the browser refuses sound until the first press, it plays muted and gets
 * its sound at that press. `signal` says that the video is not meant to play any more.
 */
export function playWithSound(video: HTMLVideoElement, signal: AbortSignal): void {
  video.muted = false
  video.play().catch((error: unknown) => {
    // Anything else is a pause that came in between, or has its own error event.
    const isRefused = error instanceof DOMException && error.name === 'NotAllowedError'
    if (!isRefused || signal.aborted) return
    video.muted = true
    video.play().catch(() => {})
    onNextPress(signal, () => playWithSound(video, signal))
  })
}

function onNextPress(signal: AbortSignal, listener: () => void): void {
  const pressed = new AbortController()
  const options = { capture: true, signal: AbortSignal.any([signal, pressed.signal]) }
  const hear = () => {
    // The end of a swipe, or an arrow key, doesn't count in every browser.
    if (navigator.userActivation?.isActive === false) return
    pressed.abort()
    listener()
  }
  for (const name of PRESSES) document.addEventListener(name, hear, options)
}
