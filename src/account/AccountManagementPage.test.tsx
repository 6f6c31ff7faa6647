// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { accountPage } from './accountManagement.sample'
import { AccountManagement, type AccountManagementProps } from './AccountManagementPage'

const metrics = {
  frame: { x: 0, y: 0, width: 412, height: 915 },
  insets: { top: 0, left: 0, right: 0, bottom: 0 },
}
const show = (state: Partial<AccountManagementProps>) =>
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <AccountManagement {...accountPage} {...state} />
    </SafeAreaProvider>,
  )
const button = (name: string) => screen.getByRole('button', { name })
const isDisabled = (name: string) => button(name).getAttribute('aria-disabled') === 'true'

afterEach(cleanup)

it.each<{ state: Partial<AccountManagementProps>; name: string; disabled: boolean; why: string }>([
  {
    state: { emailInput: 'a@b.jp' },
    name: '继续',
    disabled: false,
    why: 'the address is plausible',
  },
  {
    state: { emailInput: 'a@b.jp ' },
    name: '继续',
    disabled: false,
    why: 'phones write a space after the address that they suggest',
  },
  { state: { emailInput: 'a @b.jp' }, name: '继续', disabled: true, why: 'there is a space in it' },
  {
    state: { emailInput: 'a@b.jp', busy: true },
    name: '继续',
    disabled: true,
    why: 'a code is on its way',
  },
  {
    state: { verifyingEmail: true, code: '12345' },
    name: '验证邮箱',
    disabled: true,
    why: 'a digit is missing',
  },
  {
    state: { verifyingEmail: true, code: '123456' },
    name: '验证邮箱',
    disabled: false,
    why: 'the code is whole',
  },
  {
    state: { reverifying: true, busy: true, code: '123456' },
    name: '继续',
    disabled: false,
    why: 'it is what the busy operation waits for',
  },
])('"$name" is disabled: $disabled, since $why', ({ state, name, disabled }) => {
  show({ editingEmail: true, ...state })
  expect(isDisabled(name)).toBe(disabled)
})

it('takes only digits for a code, and no more than six', () => {
  const onCode = vi.fn()
  show({ editingEmail: true, verifyingEmail: true, onCode })
  fireEvent.change(screen.getByLabelText('六位验证码'), { target: { value: '12 3４a45678' } })
  expect(onCode).toHaveBeenCalledWith('123456')
})

describe('the account page', () => {
  it('links what isn’t linked, and unlinks what is', () => {
    const [onConnect, onUnlink] = [vi.fn(), vi.fn()]
    show({ onConnect, onUnlink })
    fireEvent.click(button('Google'))
    fireEvent.click(button('Apple'))
    expect(onUnlink).toHaveBeenCalledExactlyOnceWith('google')
    expect(onConnect).toHaveBeenCalledExactlyOnceWith('apple')
  })

  it('says who is behind a linked account, unless that is just its name', () => {
    show({
      providers: [
        { provider: 'google', linked: true, label: 'fox@gmail.com' },
        { provider: 'apple', linked: true, label: ' APPLE ' },
      ],
    })
    expect(screen.queryByText('fox@gmail.com')).not.toBeNull()
    expect(screen.queryByText(/APPLE/)).toBeNull()
  })

  it('can be left while it is busy, but does nothing else', () => {
    const onBack = vi.fn()
    show({ busy: true, onBack })
    expect(['邮箱', 'Google', 'Apple', '退出登录', '注销账号'].map(isDisabled)).toEqual(
      Array(5).fill(true),
    )
    fireEvent.click(button('返回我的'))
    expect(onBack).toHaveBeenCalledOnce()
  })
})
