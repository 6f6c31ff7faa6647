import { createServer } from 'vite'
import { root } from './build.ts'

/** Loads a module of the application in Node.js, with the same variants and aliases that tests see. */
export async function loadSource<T>(path: string): Promise<{ module: T; close(): Promise<void> }> {
  await import('./test-setup.ts')
  const server = await createServer({
    root,
    configFile: `${root}/vitest.config.ts`,
    appType: 'custom',
    server: { middlewareMode: true, hmr: false, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
    logLevel: 'error',
  })
  return { module: (await server.ssrLoadModule(path)) as T, close: () => server.close() }
}
