/** Joins still WebP pictures of one size into a loop. */
export function animatedWebp(
  frames: readonly Uint8Array[],
  { width, height, frameMs }: { width: number; height: number; frameMs: number },
): Uint8Array {
  const ALPHA = 0x10
  const ANIMATION = 0x02
  const header = chunk('VP8X', [
    ALPHA | ANIMATION,
    0,
    0,
    0,
    ...uint24(width - 1),
    ...uint24(height - 1),
  ])
  const endless = chunk('ANIM', [0, 0, 0, 0, 0, 0])
  // Each frame replaces the one before it instead of being laid over it.
  const REPLACE = 0x03
  const pictures = frames.map((frame) =>
    chunk('ANMF', [
      ...uint24(0),
      ...uint24(0),
      ...uint24(width - 1),
      ...uint24(height - 1),
      ...uint24(frameMs),
      REPLACE,
      ...pictureChunks(frame),
    ]),
  )
  const body = [...text('WEBP'), ...header, ...endless, ...pictures.flatMap((bytes) => [...bytes])]
  return Uint8Array.from([...text('RIFF'), ...uint32(body.length), ...body])
}

/** The alpha and colour data of a still picture, without its file header. */
function pictureChunks(file: Uint8Array): number[] {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  const kept: number[] = []
  for (let at = 12; at + 8 <= file.length;) {
    const name = String.fromCharCode(...file.subarray(at, at + 4))
    const size = view.getUint32(at + 4, true)
    const end = at + 8 + size + (size % 2)
    if (['ALPH', 'VP8 ', 'VP8L'].includes(name)) kept.push(...file.subarray(at, end))
    at = end
  }
  return kept
}

function chunk(name: string, data: readonly number[]): number[] {
  return [...text(name), ...uint32(data.length), ...data, ...(data.length % 2 ? [0] : [])]
}

const text = (value: string) => [...value].map((letter) => letter.charCodeAt(0))
const uint24 = (value: number) => [value & 255, (value >> 8) & 255, (value >> 16) & 255]
const uint32 = (value: number) => [...uint24(value), (value >>> 24) & 255]
