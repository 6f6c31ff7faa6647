import { createVideoPlayer } from 'expo-video'
import type { VideoPlayer } from 'expo-video'
import type { Picture } from '../../image/contract'
import type { MediaHeaders } from '../contract'
import { FRAME_HEIGHT } from '../createPreparation'
import { holdMedia } from './holdMedia'

const OPENING_MS = 10_000
/** The picture may end a little before the sound, and an iPhone then refuses all of them. */
const END_MARGIN_SECONDS = 0.1

/** The pictures stay in the system's memory: these are references, which only the image library reads. */
export async function readFrames(uri: string, headers: MediaHeaders): Promise<readonly Picture[]> {
  const media = holdMedia(uri, headers)
  try {
    const player = createVideoPlayer({ uri: await media.content })
    try {
      const end = (await durationOf(player)) - END_MARGIN_SECONDS
      const seconds = Array.from({ length: Math.ceil(end) }, (_, second) => second)
      return await player.generateThumbnailsAsync(seconds, { maxHeight: FRAME_HEIGHT })
    } finally {
      player.release()
    }
  } finally {
    media.release()
  }
}

/** In seconds. */
const durationOf = (player: VideoPlayer): Promise<number> =>
  new Promise((resolve, reject) => {
    const fail = () => reject(new Error('The media can not be opened.'))
    player.addListener('sourceLoad', ({ duration }) => resolve(duration))
    player.addListener('statusChange', ({ status }) => status === 'error' && fail())
    setTimeout(fail, OPENING_MS)
  })
