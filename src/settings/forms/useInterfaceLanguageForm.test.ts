// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { INTERFACE_LANGUAGES } from '@/i18n/languages'
import { interfaceLanguage, setInterfaceLanguage } from '@/i18n/translator'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { useInterfaceLanguageForm } from './useInterfaceLanguageForm'

const application = setUpApplication()
let account: TestAccount
let signOut = () => {}
const events: string[] = []
const exits = {
  onChanged: vi.fn((language: string) => void events.push(`changed to ${language}`)),
  onBack: vi.fn(() => void events.push(`left in ${interfaceLanguage()}`)),
}

beforeEach(async () => {
  account = await application.control.createAccount()
  signOut = application.signIn(account)
  setInterfaceLanguage('en')
  events.length = 0
})
afterEach(() => {
  cleanup()
  signOut()
})

async function open() {
  const { result } = renderHook(() =>
    useInterfaceLanguageForm({
      options: INTERFACE_LANGUAGES,
      spaceId: account.spaceId!,
      ...exits,
    }),
  )
  expect(result.current).toMatchObject({ loading: true, language: '', error: null })
  await waitFor(() => expect(result.current.loading).toBe(false))
  return result
}
type Form = Awaited<ReturnType<typeof open>>

async function save(form: Form, language: string) {
  act(() => form.current.onSelect(language))
  act(() => form.current.onSave())
  expect(form.current.busy).toBe(true)
  await waitFor(() => expect(form.current.busy).toBe(false))
}

it('saves the choice, leaves, and only then speaks the new language', async () => {
  const form = await open()
  expect(form.current).toMatchObject({ language: 'en', changed: false })
  await save(form, 'zh-Hant')
  expect(events).toEqual(['changed to zh-Hant', 'left in en'])
  expect(interfaceLanguage()).toBe('zh-Hant')
  expect(form.current).toMatchObject({ language: 'zh-Hant', changed: false, error: null })
})

it('tries the same change again after a failure', async () => {
  const form = await open()
  const row = await powerSyncDatabase.get<Record<string, unknown>>(
    'SELECT id, user_id FROM account_preferences',
  )
  await powerSyncDatabase.execute('DELETE FROM account_preferences')
  await save(form, 'zh-CN')
  expect(form.current).toMatchObject({ language: 'zh-CN', error: expect.any(String) })
  expect([events, interfaceLanguage()]).toEqual([[], 'en'])

  await powerSyncDatabase.execute(
    'INSERT INTO account_preferences (id, user_id) VALUES (?, ?)',
    Object.values(row),
  )
  await save(form, 'zh-CN')
  expect(form.current.error).toBeNull()
  expect(interfaceLanguage()).toBe('zh-CN')
  expect(await powerSyncDatabase.getAll('SELECT id FROM local_state_commands')).toHaveLength(1)
})

it('leaves the interface as it is for whoever has signed out meanwhile', async () => {
  const form = await open()
  exits.onChanged.mockImplementationOnce(() => {
    cleanup() // the page goes with the account
    signOut()
  })
  act(() => form.current.onSelect('zh-CN'))
  await act(async () => form.current.onSave())
  await waitFor(() => expect(exits.onChanged).toHaveBeenLastCalledWith('zh-CN'))
  await act(async () => {})
  expect([events, interfaceLanguage()]).toEqual([[], 'en'])
})
