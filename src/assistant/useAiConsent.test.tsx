// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../local-services/application.ts'
import { t } from '@/i18n/translator'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { pressAlertButton, shownAlerts } from '@/platform/system-alert/index.node'
import { useAiConsent } from './useAiConsent'

const application = setUpApplication()
let signOut = () => {}
const signInAnother = async () =>
  void (signOut = application.signIn(await application.control.createAccount()))

beforeEach(async () => {
  shownAlerts.length = 0
  await signInAnother()
})
afterEach(() => {
  cleanup()
  signOut()
})

function open() {
  const client = getSessionQueryClient()
  const consent = renderHook(useAiConsent, {
    wrapper: ({ children }) => (
      <QueryClientProvider client={client}>{children}</QueryClientProvider>
    ),
  }).result.current
  const onServer = async () =>
    (await client.fetchQuery({ ...consent.query, staleTime: 0 })).accepted
  return { ...consent, onServer }
}
const asked = () => expect.poll(() => shownAlerts.length).toBe(1)

it.each(['暂不使用', '隐私政策'] as const)('takes "%s" for a no', async (button) => {
  const { requestConsent, onServer } = open()
  const answer = requestConsent()
  await asked()
  pressAlertButton(t(button))
  expect([await answer, await onServer()]).toEqual([false, false])
})

it('asks once, and not again until the consent is withdrawn', async () => {
  const { requestConsent, withdraw, onServer } = open()
  const answer = requestConsent()
  await asked()
  pressAlertButton(t('同意并继续'))
  expect([await answer, await requestConsent(), shownAlerts.length]).toEqual([true, true, 1])
  await withdraw()
  expect(await onServer()).toBe(false)
})

it("doesn't give one learner's yes in the name of the next", async () => {
  const answer = open().requestConsent()
  await asked()
  cleanup()
  await signInAnother()
  pressAlertButton(t('同意并继续'))
  expect([await answer, await open().onServer()]).toEqual([false, false])
})

it('asks nobody to agree to a text that is missing', async () => {
  const json = { accepted: false, requiredVersion: '1', disclosure: {} }
  application.control.plan({ path: '/v1/me/ai-consent', status: 200, json })
  await expect(open().requestConsent()).rejects.toThrow('Invalid AI consent record.')
  expect(shownAlerts).toEqual([])
})
