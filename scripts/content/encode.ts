/*
 * Compresses sound samples and RGBA frames with ffmpeg. Input goes in through `pipe`, as one block
 * or frame by frame, and sound and video come out by way of a file from `throughFile`, while the
 * poster goes to standard output.
 */
import { once } from 'node:events'
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { RAW_SOUND } from './speech.ts'
import { pipe, throughFile, TOOLS } from './tools.ts'

export const FRAME_MS = 40

export type Film = {
  width: number
  height: number
  frames: number
  /** RGBA. */
  pixels(frame: number): Uint8Array
}

/** Nothing in a file tells when it was made, so the same source gives the same digest. */
const REPEATABLE = '-map_metadata -1 -fflags +bitexact -flags +bitexact'
const QUIET = '-loglevel error -threads 1 -filter_threads 1'
/**
 * 4:2:0 colour needs an even width and height. Moving the index to the front means going back over
 * the output, so an MP4 has to go to a file, not a pipe.
 */
const H264 = `-vf scale=out_color_matrix=bt709 -pix_fmt yuv420p -colorspace bt709 -color_primaries bt709
  -color_trc bt709 -c:v libx264 -profile:v main -preset medium -crf 29 -threads 1 -movflags +faststart`

/**
 * A view of the whole underlying buffer, not a copy: a subarray would bring along the samples
 * outside it.
 */
const bytesOf = (samples: Int16Array) => new Uint8Array(samples.buffer)

const encodeSound = (samples: Int16Array, format: string) =>
  throughFile((file) =>
    pipe(
      'ffmpeg',
      `${QUIET} ${RAW_SOUND} -i - -ar 24000 ${format} ${REPEATABLE} ${file}`,
      bytesOf(samples),
    ),
  )

export const encodeMp3 = (samples: Int16Array) => encodeSound(samples, '-b:a 40k -f mp3')
export const encodeWav = (samples: Int16Array) => encodeSound(samples, '-f wav')

export async function encodeMp4(film: Film, samples?: Int16Array): Promise<Buffer> {
  const picture = `-f rawvideo -pix_fmt rgba -s ${film.width}x${film.height} -r ${1000 / FRAME_MS} -i -`
  return throughFile((file) =>
    throughFile(async (raw) => {
      // Has to be complete before ffmpeg opens it. It is written under TOOLS but named bare in the
      // arguments, so ffmpeg must run in that folder.
      await writeFile(join(TOOLS, raw), bytesOf(samples ?? new Int16Array()))
      const sound = samples ? `${RAW_SOUND} -i ${raw} -c:a aac -b:a 40k -ar 24000` : ''
      const args = `${QUIET} ${picture} ${sound} ${H264} ${REPEATABLE} -f mp4 ${file}`
      await pipe('ffmpeg', args, async (stdin) => {
        for (let frame = 0; frame < film.frames; frame += 1) {
          // Waiting for `drain` keeps a slow encoder from piling up frames in memory. A written
          // frame may still be queued when the next is drawn, so `pixels` must not reuse its
          // memory.
          if (!stdin.write(film.pixels(frame))) await once(stdin, 'drain')
        }
      })
    }),
  )
}

/** The first frame, so that nothing jumps when the video takes the poster's place. */
export function encodePoster(film: Film, size: { width: number; height: number }): Promise<Buffer> {
  const picture = `-f rawvideo -pix_fmt rgba -s ${film.width}x${film.height} -i -`
  // Before `-i` the size describes the raw input; here, after it, it scales the output.
  const jpeg = `-s ${size.width}x${size.height} -pix_fmt yuvj420p -q:v 7 -f mjpeg`
  return pipe('ffmpeg', `${QUIET} ${picture} ${jpeg} ${REPEATABLE} -`, film.pixels(0))
}
