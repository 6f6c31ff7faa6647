import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const src = fileURLToPath(new URL('./src', import.meta.url))

// Tests run the variants for Node.js where there is one, then those of the browser.
const extensions = [
  '.node.ts',
  '.node.tsx',
  '.web.ts',
  '.web.tsx',
  '.ts',
  '.tsx',
  '.mjs',
  '.js',
  '.json',
]

export default defineConfig({
  resolve: {
    alias: [
      { find: /^@\//, replacement: `${src}/` },
      { find: /^react-native$/, replacement: 'react-native-web' },
    ],
    extensions,
  },
  define: { __DEV__: 'true' },
  test: {
    include: ['src/**/*.test.{ts,tsx}', 'local-services/**/*.test.ts', 'scripts/**/*.test.ts'],
    setupFiles: ['./scripts/test-setup.ts'],
    pool: 'forks',
    testTimeout: 20_000,
    server: { deps: { inline: [/react-native/, /phosphor/, /expo/] } },
  },
})
