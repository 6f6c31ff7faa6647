// @vitest-environment jsdom
import { join } from 'node:path'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { localCertificate } from '../../../local-services/certificate'
import { setUpLocalServices } from '../../../local-services/testServices'
import { inAppBrowser } from '@/platform/in-app-browser/index.node'
import { createLocalKit } from './localKit'

const server = setUpLocalServices({ certificate: localCertificate(join(process.cwd(), '.local')) })
let stopFetching: () => void
const items = new Map<string, string>()
const store = {
  getItem: async (key: string) => items.get(key) ?? null,
  setItem: async (key: string, value: string) => void items.set(key, value),
  removeItem: async (key: string) => void items.delete(key),
}

/** A start of the application on the same device. */
async function start() {
  const { useSignInKit } = createLocalKit({
    origin: server.services.url,
    store,
    browser: inAppBrowser,
  })
  const { result } = renderHook(useSignInKit)
  await waitFor(() => expect(result.current.sessionLoaded).toBe(true))
  return () => result.current
}
const codeFor = (address: string) => server.services.control.latestCode(address)!

let people = 0
async function signUp(kit: Awaited<ReturnType<typeof start>>, password = 'correct horse') {
  const address = `kit${(people += 1)}@example.com`
  await act(async () => {
    const { signUp: attempt } = kit()
    expect((await attempt.create(address)).unverifiedFields).toEqual(['email_address'])
    await attempt.sendEmailCode()
    expect((await attempt.verifyEmailCode(codeFor(address))).unverifiedFields).toEqual([])
    expect((await attempt.password(password)).status).toBe('complete')
    await attempt.finalize()
  })
  return address
}

beforeEach(() => {
  items.clear()
  stopFetching = server.client.useForEveryFetch()
})
afterEach(() => {
  cleanup()
  stopFetching()
})

describe('the kit of the local sign-in service', () => {
  it('signs up, keeps the login over a restart, and signs out', async () => {
    const kit = await start()
    const address = await signUp(kit)
    expect(kit().user).toMatchObject({ primaryEmailAddress: address })
    const token = await kit().session!.getToken()
    expect(token!.split('.')).toHaveLength(3)

    const again = await start()
    expect(again().session!.id).toBe(kit().session!.id)
    await act(() => again().signOut(again().session!.id))
    expect(again()).toMatchObject({ session: null, user: null })
    await expect(kit().session!.getToken()).resolves.toBe(token) // still good for its minute
    expect((await start())().session).toBeNull()
  })

  it('leaves the login alone that another window of the same browser has made since', async () => {
    const first = await start()
    const address = await signUp(first)
    const second = await start()
    await act(() => first().signOut(first().session!.id))
    await act(async () => {
      await first().signIn.password(address, 'correct horse')
      await first().signIn.finalize()
    })
    await act(() => second().leaveSession())
    expect((await start())().session!.id).toBe(first().session!.id)
  })

  it('signs in by password and by code, and hands on refusals as they are', async () => {
    const kit = await start()
    const address = await signUp(kit)
    await act(() => kit().signOut(kit().session!.id))
    const { signIn } = kit()
    await expect(signIn.password(address, 'wrong')).rejects.toMatchObject({
      errors: [{ code: 'form_password_or_identifier_incorrect' }],
    })
    expect((await signIn.password(address, 'correct horse')).status).toBe('complete')
    await signIn.reset()
    expect((await signIn.sendEmailCode(address)).firstFactors).toContain('password')
    expect((await signIn.verifyEmailCode(codeFor(address))).status).toBe('complete')
    await act(() => signIn.finalize())
    expect(kit().user!.primaryEmailAddress).toBe(address)
  })

  it('says that the service is down, whatever form its answer has', async () => {
    const { signIn } = (await start())()
    const { plan } = server.services.control
    for (const body of [undefined, () => '<h1>Down</h1>'] as const) {
      plan({ path: '/auth/v1/sign-ins', status: 503, ...(body && { body }) })
      await expect(signIn.create('learner@example.com')).rejects.toMatchObject({ status: 503 })
    }
  })

  it('notices at the next start that the session has ended elsewhere', async () => {
    const kit = await start()
    await signUp(kit)
    const { secret } = JSON.parse([...items.values()][0]!)
    await server.ask('/auth/v1/session', { method: 'DELETE', token: secret })
    await expect(kit().session!.getToken()).rejects.toMatchObject({ status: 401 })
    const again = await start()
    await waitFor(() => expect(again().session).toBeNull())
  })

  it('changes the address, and its user record tells of it', async () => {
    const kit = await start()
    await signUp(kit)
    const user = kit().user!
    await act(async () => {
      const address = (await user.addEmailAddress('moved@example.com'))!
      await address.sendCode()
      expect(await address.verifyCode(codeFor('moved@example.com'))).toBe(true)
      await user.setPrimaryEmailAddress(address.id)
    })
    expect(user.primaryEmailAddress).toBe('moved@example.com')
    expect(user.emailAddresses).toHaveLength(2)
  })
})
