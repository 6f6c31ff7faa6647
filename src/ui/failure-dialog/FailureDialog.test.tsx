// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useSyncExternalStore } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { FailureDialog } from './FailureDialog'
import { currentFailure, showFailure, subscribeFailure } from './failureDialog'

function Host() {
  const request = useSyncExternalStore(subscribeFailure, currentFailure)
  return request && <FailureDialog key={request.title} request={request} />
}
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
const show = (request: Parameters<typeof showFailure>[0]) => act(() => showFailure(request))
const title = () => screen.queryByRole('heading')?.textContent ?? null

beforeEach(() => void render(<Host />))
afterEach(cleanup)

it('shows the newest failure only, and none after it', () => {
  show({ title: 'first' })
  show({ title: 'second' })
  expect(title()).toBe('second')
  expect(screen.queryByRole('button', { name: '稍后再试' })).toBeNull()
  press('知道了')
  expect(title()).toBeNull()
})

it('retries once at a time, and stays while the retry fails', async () => {
  const retries: PromiseWithResolvers<void>[] = []
  const onRetry = vi.fn(() => {
    retries.push(Promise.withResolvers())
    return retries.at(-1)!.promise
  })
  show({ title: 'save', retryLabel: '重试保存', onRetry })
  const button = screen.getByRole('button', { name: '重试保存' })
  act(() => {
    button.click()
    button.click()
  })
  expect(onRetry).toHaveBeenCalledTimes(1)
  expect(screen.getByRole('button', { name: '正在重试…' }).ariaDisabled).toBe('true')

  await act(async () => retries[0]!.reject(new Error('still')))
  press('重试保存')
  await act(async () => retries[1]!.resolve())
  expect(title()).toBeNull()
})

it('leaves a newer failure alone when an older retry succeeds', async () => {
  const retry = Promise.withResolvers<void>()
  show({ title: 'old', onRetry: () => retry.promise })
  press('重试')
  press('稍后再试')
  expect(title()).toBeNull()
  show({ title: 'new' })
  await act(async () => retry.resolve())
  expect(title()).toBe('new')
})
