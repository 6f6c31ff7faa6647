/*
 * Bundles the pages for comparison into the static folder, where they share the application's
 * origin and with it its caches and databases. `prepareBarePage` needs a page that already shows a
 * clip and has opened its databases: it caches the clip and hands the database names on in the
 * query.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { build } from 'rolldown'
import { shownClip } from '../../e2e/feed.ts'
import { staticFolder } from '../../e2e/services.ts'
import { root } from '../../scripts/build.ts'

/**
 * `#first` must stay the first video, since the script plays whichever comes first; `#next` stands
 * still until a measurement plays it.
 */
const HTML = `<!doctype html>
<meta name="viewport" content="width=device-width" />
<button>Open</button><p hidden>Card</p>
<video id="first" width="360" loop></video><video id="next" width="360" preload="auto"></video>
<script type="module" src="barePage.js"></script>`

/** Puts the bare page beside the application, for this page's files and clip. Tells its path. */
export async function prepareBarePage(page: Page): Promise<string> {
  const path = await buildBarePage('barePage', HTML)
  const files = await shownClip(page)
    .locator('video')
    .evaluate(async (video: HTMLVideoElement) => {
      const clip = await (await fetch(video.src)).blob()
      // The script of the bare page looks the clip up under this same key, so it plays without the
      // network.
      await (await caches.open('bare')).put('/bare/clip', new Response(clip))
      return (await indexedDB.databases()).map(({ name }) => name!)
    })
  const device = files.find((name) => name.includes('device-state'))
  const account = files.find((name) => name.includes('learning'))
  if (!device || !account) throw new Error(`The databases are not among ${files.join(', ')}.`)
  // For example, `a1-device-state.db` leads to `dictionary-cache/a1/cache.sqlite`.
  const dictionary = `dictionary-cache/${device.replace('-device-state.db', '')}/cache.sqlite`
  return `${path}?${new URLSearchParams({ device, account, dictionary })}`
}

/** Bundles a script of this folder, and puts a page with it beside the application. */
export async function buildBarePage(script: string, html: string): Promise<string> {
  const folder = join(staticFolder, script)
  // `.web.ts` comes before `.ts`, so an import without an extension gets the browser's variant
  // where there is one.
  await build({
    input: join(root, 'bench', 'chromium', `${script}.ts`),
    platform: 'browser',
    resolve: {
      alias: { '@': join(root, 'src') },
      extensions: ['.web.ts', '.ts', '.js'],
    },
    output: { dir: folder, minify: true },
    logLevel: 'silent',
  })
  await writeFile(join(folder, 'index.html'), html)
  return `/${script}/index.html`
}
