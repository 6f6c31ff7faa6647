import { defineConfig } from 'vitest/config'

// Tests in a real browser, against the local services. They share one server and one machine: one at a time.
export default defineConfig({
  test: {
    include: ['e2e/**/*.test.ts'],
    globalSetup: ['./e2e/services.ts'],
    fileParallelism: false,
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
})
