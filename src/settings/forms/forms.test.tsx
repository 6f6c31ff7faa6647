// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { setInterfaceLanguage, t } from '@/i18n/translator'
import { pendingDailyNewTarget } from '@/learning/progress/studyPlanSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { addProductObserver } from '@/lib/reporting/productEvents'
import { DailyTargetController } from './DailyTargetController'
import { useTimeZoneSetting } from './useTimeZoneSetting'

const application = setUpApplication()
let spaceId: string
let signOut = () => {}

beforeEach(async () => {
  const account = await application.control.createAccount()
  spaceId = account.spaceId!
  signOut = application.signIn(account)
  setInterfaceLanguage('en')
})
afterEach(() => {
  cleanup()
  signOut()
})

describe('the daily target', () => {
  async function open() {
    const onSaved = vi.fn()
    render(<DailyTargetController spaceId={spaceId} onSaved={onSaved} onBack={() => {}} />, {
      wrapper: SafeAreaProvider,
    })
    const field = await screen.findByDisplayValue<HTMLInputElement>('10')
    const save = async (value: string) => {
      fireEvent.change(field, { target: { value } })
      fireEvent.click(await screen.findByRole('button', { name: t('保存') }))
    }
    return { field, save, onSaved }
  }

  it('is queued as a number, stays as it was typed, and counts as changed once', async () => {
    const events: unknown[] = []
    onTestFinished(addProductObserver(({ name, properties }) => events.push([name, properties])))
    const { field, save, onSaved } = await open()
    await save('010')
    await screen.findByText(t('目标已保存'))
    await save('٠٠٧')
    await screen.findByText(t('目标已保存'))
    expect([field.value, await pendingDailyNewTarget(spaceId)]).toEqual(['٠٠٧', 7])
    expect(events).toEqual([['daily_goal_changed', { kind: 'new', target: 7 }]])
    expect(onSaved).toHaveBeenCalledTimes(2)
  })

  it.each(['12a', '1e3', '-3', '１２', '2147483648'])('refuses %s', async (typed) => {
    const { save } = await open()
    await save(typed)
    await screen.findByText(t('请输入有效的非负整数。'))
    expect(await pendingDailyNewTarget(spaceId)).toBeUndefined()
  })
})

describe('the time zone', () => {
  async function open() {
    const { result } = renderHook(() => useTimeZoneSetting(spaceId))
    await expect.poll(() => result.current.preference).toBeDefined()
    const save = async (zone: string) => {
      act(() => result.current.setDraft(zone))
      await act(() => Promise.all([result.current.save(), result.current.save()]))
      return result.current
    }
    return { save, before: result.current.preference!.timeZone, result }
  }

  it('is refused when unknown, and else takes effect in its usual spelling, once for two presses', async () => {
    const { save } = await open()
    expect(await save('Mars/Olympus')).toMatchObject({
      draft: 'Mars/Olympus',
      error: t('时区无效，请使用 IANA 名称，例如 Asia/Shanghai。'),
    })
    expect(await save(' europe/paris ')).toMatchObject({
      draft: 'Europe/Paris',
      error: null,
      notice: t('学习日时区已立即生效。'),
    })
    expect(await powerSyncDatabase.getAll('SELECT id FROM local_state_commands')).toHaveLength(1)
  })

  it('waits while other changes are still to be uploaded', async () => {
    const { save, before, result } = await open()
    application.control.plan({ path: '/v1/state/*', status: 503, times: 99 })
    await powerSyncDatabase.execute("INSERT INTO clip_saves (id) VALUES ('waiting')")
    expect(await save('Europe/Paris')).toMatchObject({ notice: t('已保存；后续学习生效。') })
    await expect
      .poll(() => result.current.preference)
      .toEqual({ timeZone: before, pendingTimeZone: 'Europe/Paris' })
  })
})
