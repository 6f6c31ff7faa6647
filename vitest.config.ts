import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'
import type { Plugin } from 'vitest/config'

const src = fileURLToPath(new URL('./src', import.meta.url))

// Tests run the variants for Node.js where there is one, then those of the browser.
const extensions = [
  '.node.ts',
  '.node.tsx',
  '.web.ts',
  '.web.tsx',
  '.web.js',
  '.ts',
  '.tsx',
  '.mjs',
  '.js',
  '.json',
]

// As in the browser build, class names reach the page through the styling engine's components.
const styledComponents: Plugin = {
  name: 'styled-components',
  enforce: 'pre',
  resolveId(source, importer) {
    if (source !== 'react-native') return null
    const fromEngine = importer?.includes('/node_modules/uniwind/')
    return this.resolve(fromEngine ? 'react-native-web' : 'uniwind/components', importer)
  },
}

// As in both builds, an animated style learns from the compiler which values it follows.
const worklets: Plugin = {
  name: 'worklets',
  async transform(code, filename) {
    if (!filename.startsWith(src) || !/\buseAnimated(Style|Props|Reaction)\(/.test(code))
      return null
    const { transformAsync } = await import('@babel/core')
    const compiled = await transformAsync(code, {
      filename,
      configFile: false,
      sourceMaps: true,
      plugins: [['react-native-worklets/plugin', { omitNativeOnlyData: true }]],
    })
    return compiled?.code ? { code: compiled.code, map: compiled.map } : null
  },
}

export default defineConfig({
  plugins: [styledComponents, worklets],
  assetsInclude: ['**/*.riv'],
  resolve: {
    alias: [
      { find: /^@\//, replacement: `${src}/` },
      {
        find: '@react-native/assets-registry/registry',
        replacement: 'react-native-web/dist/modules/AssetRegistry',
      },
    ],
    extensions,
    mainFields: ['browser', 'module', 'main'],
  },
  define: { __DEV__: 'true' },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'local-services/**/*.test.ts', 'scripts/**/*.test.ts'],
    setupFiles: ['./scripts/test-setup.ts'],
    pool: 'forks',
    // Only what hangs should reach these: a busy machine takes many times as long as a quiet one.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
    server: { deps: { inline: [/react-native/, /phosphor/, /expo/, /uniwind/, /heroui/] } },
  },
})
