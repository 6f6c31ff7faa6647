import { afterEach, expect, it, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { deviceSetting } from '@/lib/device/deviceSettings'
import {
  initialAnswers,
  onboardingRecord,
  type OnboardingAnswers,
} from '@/lib/settings/onboardingRecord'
import type { Stop } from '@/lib/state/stateScope'
import { observeOnboardingUploads, ONBOARDING_SETTING_KEY } from './onboardingUploads'

const application = setUpApplication()
let leave: Stop = () => {}
afterEach(() => leave())

function signIn(account: TestAccount): void {
  leave()
  const signOut = application.signIn(account)
  const stop = observeOnboardingUploads(account.userId)
  leave = () => {
    stop()
    signOut()
  }
}

const answer = (answers: Partial<OnboardingAnswers>) =>
  onboardingRecord
    .set({
      version: 1,
      completed: true,
      supportLanguage: 'en',
      step: 'lesson-splash',
      answers: { ...initialAnswers, ...answers },
    })
    .commit()

const claim = deviceSetting({
  key: 'onboarding.upload-claim',
  defaultValue: null,
  decode: (value) => value,
})

const uploaded = ({ accountId }: TestAccount) =>
  application.control.rows
    .list(accountId, 'account_settings')
    .filter(({ key }) => key === ONBOARDING_SETTING_KEY)
    .map(({ value }) => (JSON.parse(String(value)) as { answers: OnboardingAnswers }).answers)

const arrives = (account: TestAccount, answers: Partial<OnboardingAnswers>) =>
  expect.poll(() => uploaded(account)).toMatchObject([answers])

it('gives the answers to the account that signs in first, and again after each change', async () => {
  const sent = vi.fn()
  application.control.plan(({ path }) => void (path === '/v1/state/transactions' && sent()))
  const first = await application.control.createAccount()
  const second = await application.control.createAccount()
  await answer({ level: 'n5' })
  signIn(first)
  await arrives(first, { level: 'n5' })
  await answer({ level: 'n4' })
  await arrives(first, { level: 'n4' })
  await answer({ level: 'n4' })
  await answer({ level: 'n5' })
  await arrives(first, { level: 'n5' })

  signIn(second)
  await answer({ level: 'n3' }) // still the first one's device
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(uploaded(second)).toEqual([])

  await answer({})
  await expect.poll(() => claim.get()).toBeNull()
  await answer({ level: 'n2' })
  await arrives(second, { level: 'n2' })
  expect(uploaded(first)).toMatchObject([{ level: 'n5' }])
  expect(sent).toHaveBeenCalledTimes(4)
})
