// @vitest-environment jsdom
import { addEventProcessor } from '@sentry/react-native'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { monitoring } from './hostedClient'

it('reports neither what the learner has pressed nor the addresses of requests', async () => {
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
  // As an iPhone's own client does, whose breadcrumbs come with each event.
  addEventProcessor((event) => {
    const data = { url: 'https://media.test/clip?grant=secret' }
    event.breadcrumbs?.push({ type: 'http', category: 'http', data })
    return event
  })
  const details = { fingerprint: [], tags: {}, extra: {} }
  monitoring.reportError(new Error('broken'), { level: 'error', ...details })
  await monitoring.flush()
  const report = sent.find((body) => body.includes('broken'))
  expect(report).toContain('kept')
  expect(report).not.toContain('neko@example.test')
  expect(report).not.toContain('secret')
})
