import type { Picture } from '../../image/contract'
import { FRAME_HEIGHT } from '../createPreparation'

const WAVE_POINT_MS = 30
const WAVE_SAMPLE_RATE = 8000

export async function readWaveform(bytes: Blob): Promise<number[]> {
  const decoder = new OfflineAudioContext({ length: 1, sampleRate: WAVE_SAMPLE_RATE })
  // A file without sound fails like a broken one.
  const sound = await decoder.decodeAudioData(await bytes.arrayBuffer()).catch(() => null)
  if (!sound) return []
  const samples = sound.getChannelData(0)
  const step = (WAVE_SAMPLE_RATE * WAVE_POINT_MS) / 1000
  return Array.from({ length: Math.ceil(samples.length / step) }, (_, point) =>
    samples
      .subarray(point * step, (point + 1) * step)
      .reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0),
  )
}

export async function readFrames(bytes: Blob): Promise<Picture[]> {
  const video = document.createElement('video')
  const address = URL.createObjectURL(bytes)
  try {
    Object.assign(video, { muted: true, preload: 'auto', src: address })
    await nextEvent(video, 'loadeddata')
    const canvas = document.createElement('canvas')
    canvas.height = FRAME_HEIGHT
    canvas.width = Math.round((FRAME_HEIGHT * video.videoWidth) / video.videoHeight)
    const frames: Picture[] = []
    for (let second = 0; second < video.duration; second += 1) {
      video.currentTime = second
      await nextEvent(video, 'seeked')
      canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height)
      frames.push({ uri: canvas.toDataURL('image/jpeg', 0.7) })
    }
    return frames
  } finally {
    video.removeAttribute('src')
    video.load()
    URL.revokeObjectURL(address)
  }
}

function nextEvent(video: HTMLVideoElement, name: 'loadeddata' | 'seeked'): Promise<void> {
  return new Promise((resolve, reject) => {
    video.addEventListener(name, () => resolve(), { once: true })
    video.onerror = () => reject(new Error('The media can not be decoded.'))
  })
}
