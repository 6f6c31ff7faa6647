import { defineConfig } from 'vitest/config'

// Tests in a real browser, against the local services. Each file has its own of both.
export default defineConfig({
  test: {
    include: ['e2e/*.test.ts'],
    setupFiles: ['./e2e/setUp.ts'],
    // A browser that plays video and runs three databases keeps more than two cores busy.
    maxWorkers: '40%',
    // A busy machine may be slow: only what hangs should ever reach these limits.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 60_000 } },
  },
})
