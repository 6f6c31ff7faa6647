// @vitest-environment jsdom
import { act, render, screen } from '@testing-library/react'
import { HeroUINativeProvider } from 'heroui-native/provider'
import { expect, it, vi } from 'vitest'
import { phoneWindows } from '@/ui/phoneModal.fixture'
import { SignInWindow } from './SignInWindow'

vi.mock('react-native', async (original) => ({
  ...(await original<object>()),
  Modal: (await import('@/ui/phoneModal.fixture')).Modal,
}))
vi.mock('./AccountScreen', () => ({ AccountScreen: () => <p>Who are you?</p> }))

it('leaves no window of its own behind when the connection drops under Google’s page', async () => {
  vi.useFakeTimers()
  const nothing = () => {}
  const application = render(
    <HeroUINativeProvider config={{ toast: 'disabled', devInfo: { stylingPrinciples: false } }}>
      <SignInWindow visible onAuthenticated={nothing} onClose={nothing} />
    </HeroUINativeProvider>,
  )
  screen.getByText('Who are you?')
  phoneWindows.openSystemPage('Google')
  application.unmount()
  await act(() => vi.runAllTimersAsync())
  expect(phoneWindows.open()).toEqual(['Google'])
})
