// Makes the packaged pictures and sounds: `node scripts/run.mjs draw-artwork`, with part of a file name to draw only some.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium } from 'playwright-core'
import { animatedWebp } from './artwork/animatedWebp.ts'
import { ANIMATION_FILES } from './artwork/animations.ts'
import { artworkTable } from './artwork/course/artworkTable.ts'
import { CUE_SOUND_FILES } from './artwork/cueSounds.ts'
import { palettePng } from './artwork/palettePng.ts'
import { PICTURES } from './artwork/pictures.ts'
import type { Picture } from './artwork/pictures.ts'
import { findChromium } from './chromium.ts'

const COURSE_ARTWORK_TABLE = '../src/course/path/artwork/courseArtworkSources.generated.ts'

const assets = fileURLToPath(new URL('../assets', import.meta.url))
const wanted = process.argv[2] ?? ''

for (const { file, bytes } of [...ANIMATION_FILES, ...CUE_SOUND_FILES]) {
  if (file.includes(wanted)) await save(file, bytes)
}

const browser = await chromium.launch({
  executablePath: findChromium(),
})
const page = await browser.newPage()
for (const picture of PICTURES.filter(({ file }) => file.includes(wanted))) {
  await save(
    picture.file,
    picture.loop ? await drawLoop(picture, picture.loop) : await draw(picture, 0),
  )
}
await browser.close()
await drawLaunchPage()
await writeFile(new URL(COURSE_ARTWORK_TABLE, import.meta.url), artworkTable())

/** A browser shows the start-up picture while the script is on the way, so the page holds the drawing. */
async function drawLaunchPage(): Promise<void> {
  const page = new URL('../public/index.html', import.meta.url)
  const { draw } = PICTURES.find(({ file }) => file === 'brand/splash-screen.png')!
  const drawing = draw(0)
    .replace(
      '<svg ',
      '<svg id="launch-picture" aria-hidden="true" preserveAspectRatio="xMidYMid slice" ',
    )
    .replace(/\.(\d{4})\d+/g, '.$1')
    .replace(/\s*\n\s*/g, '')
  const html = await readFile(page, 'utf8')
  await writeFile(
    page,
    html.replace(/<svg id="launch-picture".*<\/svg>/, () => drawing),
  )
}

async function save(file: string, bytes: Uint8Array): Promise<void> {
  const target = join(assets, file)
  await mkdir(dirname(target), { recursive: true })
  await writeFile(target, bytes)
  console.log(`${file} (${(bytes.length / 1024).toFixed(0)} KB)`)
}

async function drawLoop(picture: Picture, loop: NonNullable<Picture['loop']>): Promise<Uint8Array> {
  const frames: Uint8Array[] = []
  for (let frame = 0; frame < loop.frames; frame += 1) {
    frames.push(await draw(picture, frame / loop.frames))
  }
  return animatedWebp(frames, { ...picture, frameMs: loop.frameMs })
}

async function draw(picture: Picture, moment: number): Promise<Uint8Array> {
  const { file, width, height, plain = false } = picture
  const svg = picture
    .draw(moment)
    .replace(
      '<svg ',
      `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" `,
    )
  if (file.endsWith('.svg')) return Buffer.from(svg)
  const type = file.endsWith('.webp') ? 'image/webp' : 'image/png'
  const encoded = await page.evaluate(
    async ([source, w, h, mime, asPixels]) => {
      const image = new Image()
      image.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(source)}`
      await image.decode()
      const canvas = document.createElement('canvas')
      canvas.width = w
      canvas.height = h
      const context = canvas.getContext('2d')!
      context.drawImage(image, 0, 0, w, h)
      if (asPixels) return new Uint8Array(context.getImageData(0, 0, w, h).data.buffer).toBase64()
      return canvas.toDataURL(mime, 0.86).split(',')[1] ?? ''
    },
    [svg, width, height, type, plain] as const,
  )
  const bytes = Buffer.from(encoded, 'base64')
  return plain ? palettePng(bytes, width, height) : bytes
}
