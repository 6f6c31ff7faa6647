// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { ReminderPreferencesRoute } from '@/shell/settingsRoutes'
import { Phone } from '@/ui/phone.fixture'
import { useGuestPages } from './useGuestPages'

const router = vi.hoisted(() => ({ push: vi.fn() }))
vi.mock('expo-router', () => ({ useRouter: () => router }))
vi.mock('heroui-native/switch', () => ({ Switch: () => null }))

function AccountPage() {
  const actions = { onTabChange() {}, requireAccount() {} }
  const state = { activeTab: 'account', isShown: true, supportLanguage: 'en' } as const
  return <>{useGuestPages({ ...state, ...actions }).account}</>
}

it('lets a guest change the reminders that onboarding has offered', async () => {
  const { unmount } = render(<AccountPage />, { wrapper: Phone })
  fireEvent.click(await screen.findByText('学习提醒'))
  expect(router.push).toHaveBeenCalledWith('/preferences/reminders')
  unmount()
  render(<ReminderPreferencesRoute />, { wrapper: Phone })
  expect(screen.getByRole('switch', { name: '每日复习' })).toBeTruthy()
})
