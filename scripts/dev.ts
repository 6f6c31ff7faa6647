// `npm run dev`: the same as `npm start`, but from the sources: what is saved shows in the open page.
import { spawn } from 'node:child_process'
import { watch } from 'node:fs'
import { utimes } from 'node:fs/promises'
import { createServer, type AddressInfo } from 'node:net'
import { join } from 'node:path'
import { copyEngineWorkers, environmentOf, localSettings, root } from './build.ts'
import { giveUp, onStop, openApplication, port, startKeptServices } from './openApplication.ts'

const bundlerPort = await freePort()
const services = await startKeptServices('npm run dev', { bundlerPort })
await copyEngineWorkers()

const { CI: _, ...environment } = process.env // with it, the bundler doesn't watch the files
const bundler = spawn('expo', ['start', '--localhost', '--port', String(bundlerPort)], {
  cwd: root,
  env: { ...environment, ...environmentOf({ ...localSettings(port), GALLERY: '1' }) },
  stdio: ['ignore', 'inherit', 'inherit'],
})
bundler.on('error', (error) => giveUp(error.message))
bundler.on('exit', (code) => void services.close().then(() => process.exit(code ?? 0)))
onStop(() => bundler.kill()) // Ctrl+C reaches it by itself

// With uniwind 1.14, a browser's styles are made anew when a script is saved, but not when a style
// sheet is that `global.css` imports.
watch(join(root, 'src/ui/theme'), { persistent: false }, (_, file) => {
  if (file?.endsWith('.css'))
    void utimes(join(root, 'src/platform/entry.web.ts'), new Date(), new Date())
})

// The first page takes as long as bundling it. The window would stay empty for that time.
console.log('Bundling the application, which takes a minute the first time…')
await fetchFirstPage().catch((error: Error) => giveUp(error.message))
openApplication(services)
console.log('Load pages anew that were open before: they no longer hear of changes.')

async function fetchFirstPage(): Promise<void> {
  const address = `http://localhost:${bundlerPort}`
  let page: Response | undefined
  while (!page) {
    page = await fetch(address).catch(() => undefined)
    if (!page) await new Promise((resolve) => setTimeout(resolve, 200))
  }
  const [, script] = /<script src="([^"]+)"/.exec(await page.text()) ?? []
  if (!script) throw new Error('The bundler sent a page without a script.')
  await (await fetch(new URL(script.replaceAll('&amp;', '&'), address))).text()
}

function freePort(): Promise<number> {
  const server = createServer()
  return new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, '127.0.0.1', () => {
      const { port: free } = server.address() as AddressInfo
      server.close(() => resolve(free))
    })
  })
}
