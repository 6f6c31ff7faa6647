// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { monitoring } from './hostedClient'

it('reports nothing of what the learner has pressed', async () => {
  const sent: string[] = []
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent.push(body)
    return new Response()
  })
  monitoring.start({
    dsn: 'https://key@monitoring.test/1',
    environment: 'test',
    redact: (text) => text,
    user: () => null,
    traceSampleRate: () => 0,
  })
  render(<button aria-label="neko@example.test" />)
  fireEvent.click(screen.getByRole('button'))
  monitoring.addBreadcrumb({ category: 'product', message: 'kept', level: 'info' })
  const details = { fingerprint: [], tags: {}, extra: {} }
  monitoring.reportError(new Error('broken'), { level: 'error', ...details })
  await monitoring.flush()
  const report = sent.find((body) => body.includes('broken'))
  expect(report).toContain('kept')
  expect(report).not.toContain('neko@example.test')
})
