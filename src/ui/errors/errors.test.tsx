// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { ReactElement } from 'react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { NetworkUnavailableError } from '@/lib/errors/requestErrors'
import { setFaultSink, type FaultReport } from '@/lib/telemetry/monitoring'
import { signInScript } from '@/platform/sign-in-kit/index.node'
import { AppErrorBoundary } from './AppErrorBoundary'
import { AuthStartupBoundary } from './AuthStartupBoundary'
import { ServiceErrorScreen } from './ServiceErrorScreen'

const WINDOW = {
  frame: { x: 0, y: 0, width: 360, height: 640 },
  insets: { top: 0, left: 0, right: 0, bottom: 0 },
}
const renderInWindow = (content: ReactElement) =>
  render(<SafeAreaProvider initialMetrics={WINDOW}>{content}</SafeAreaProvider>)
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))
afterEach(cleanup)

it('shows a page in place of a screen that breaks, reports it, and builds it anew', () => {
  const reports: FaultReport[] = []
  setFaultSink((report) => reports.push(report))
  let broken = true
  const Fragile = () => {
    if (broken) throw new RangeError('no such word')
    return <p>words</p>
  }
  const Deep = ({ depth }: { depth: number }) => (depth ? <Deep depth={depth - 1} /> : <Fragile />)
  render(
    <AppErrorBoundary>
      <Deep depth={50} />
    </AppErrorBoundary>,
  )
  press('重新加载')
  expect(reports).toHaveLength(2)
  expect(reports[0]).toMatchObject({
    code: 'render_error',
    level: 'fatal',
    fingerprint: ['ui', 'render_error', 'RangeError'],
  })
  expect(String(reports[0]!.extra!.componentStack)).toHaveLength(500)

  broken = false
  press('重新加载')
  expect(screen.getByText('words')).toBeTruthy()
})

it('reports what was thrown although it is no error', () => {
  const report = vi.fn()
  setFaultSink(report)
  const Thrower = () => {
    throw null
  }
  render(
    <AppErrorBoundary>
      <Thrower />
    </AppErrorBoundary>,
  )
  expect(report).toHaveBeenCalledOnce()
  expect(screen.getByRole('button', { name: '重新加载' })).toBeTruthy()
})

it.each([
  {
    error: new NetworkUnavailableError(),
    title: '没有网络连接',
    text: '无法连接网络，请检查网络后重试。',
  },
  { error: new Error('x'), title: '出了点问题', text: '请稍后重试。' },
])('says $title', ({ error, title, text }) => {
  renderInWindow(<ServiceErrorScreen error={error} onRetry={() => {}} />)
  expect(screen.getByRole('heading', { name: title })).toBeTruthy()
  expect(screen.getByText(text)).toBeTruthy()
  expect(screen.queryByRole('button', { name: '退出当前账号' })).toBeNull()
})

it('leads to other words where there are none left, and calls it no failure', () => {
  const onChooseBooks = vi.fn()
  const error = Object.assign(new LocalizedError('当前词书内容已全部学过。'), {
    name: 'NothingToLearnError',
  })
  renderInWindow(
    <ServiceErrorScreen error={error} onRetry={() => {}} onChooseBooks={onChooseBooks} />,
  )
  expect(screen.getByRole('heading', { name: '暂时没有更多内容' })).toBeTruthy()
  expect(screen.getByText('当前词书内容已全部学过。')).toBeTruthy()
  press('选择其他词书')
  expect(onChooseBooks).toHaveBeenCalledOnce()
})

it('keeps the application away while the sign-in service has not started', () => {
  signInScript.reportStart(false)
  renderInWindow(
    <AuthStartupBoundary>
      <p>words</p>
    </AuthStartupBoundary>,
  )
  expect(screen.queryByText('words')).toBeNull()
  expect(screen.getByText('认证尚未就绪，请稍后重试。')).toBeTruthy()
  act(() => signInScript.reportStart(true))
  expect(screen.getByText('words')).toBeTruthy()
})
