import { defineConfig } from 'vitest/config'

// Tests in a real browser, against the local services. They share one server and one machine: one at a time.
export default defineConfig({
  test: {
    include: ['e2e/**/*.test.ts'],
    globalSetup: ['./e2e/services.ts'],
    fileParallelism: false,
    // A busy machine may be slow: only what hangs should ever reach these limits.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
  },
})
