import type { Page } from 'playwright-core'
import { en } from '../src/i18n/texts/en.ts'
import { zhHant } from '../src/i18n/texts/zhHant.ts'
import { press } from './learner.ts'

/** Asks the switches of the local services from within the page, where their name is known. */
export const control = (page: Page, path: string, method: string, body?: object) =>
  page.evaluate(
    async ([url, init]) => {
      const response = await fetch(url, init)
      return response.status === 204 ? null : response.json()
    },
    [`/control/${path}`, { method, body: body && JSON.stringify(body) }] as const,
  )

/** An English text, or its Traditional Chinese: a phone keeps the language that was chosen on it last. */
function said(english: string): RegExp {
  const traditional: Readonly<Record<string, string>> = zhHant
  const chinese = Object.keys(en).flatMap((key) => (en[key] === english && traditional[key]) || [])
  return new RegExp(`^(${[english, ...chinese].map(RegExp.escape).join('|')})$`)
}

export const signInSheet = (page: Page) =>
  page.getByRole('dialog', { name: said('Sign in or sign up') })

/** On the guest's feed: asks for something that needs an account. */
export const openSignIn = (page: Page) => press(page, said('AI'))

/** Signs a new learner in, who studies the first book unless told otherwise, and tells their address. */
export async function signIn(page: Page, account: object = {}): Promise<string> {
  const { emailAddress } = await control(page, 'accounts', 'POST', {
    wordbooks: ['N5'],
    ...account,
  })
  await signInAs(page, emailAddress)
  return emailAddress
}

/** Signs a learner in by the code that they are sent. */
export async function signInAs(page: Page, emailAddress: string): Promise<void> {
  await openSignIn(page)
  await fillSignInSheet(page, emailAddress)
}

export async function fillSignInSheet(page: Page, emailAddress: string): Promise<void> {
  await press(page, said('Continue with email or username'))
  await page.getByLabel(said('Email or username')).fill(emailAddress)
  await press(page, said('Continue'))
  await enterCode(page, emailAddress)
  await signInSheet(page).waitFor({ state: 'detached' })
}

/** Makes an account from the guest's feed. */
export async function signUp(page: Page, emailAddress: string): Promise<void> {
  await openSignIn(page)
  await press(page, 'Sign up')
  await press(page, 'Continue with email')
  await page.getByLabel('Email', { exact: true }).fill(emailAddress)
  await press(page, 'Continue')
  await enterCode(page, emailAddress)
  await page.getByLabel('Password', { exact: true }).fill('correct horse')
  await press(page, 'Continue')
  await signInSheet(page).waitFor({ state: 'detached' })
}

/** Types the code that was last sent to this address. */
export async function enterCode(page: Page, emailAddress: string): Promise<void> {
  await page.getByLabel(said('Six-digit code')).waitFor()
  const { code } = await control(page, `codes/${emailAddress}`, 'GET')
  await page.getByLabel(said('Six-digit code')).fill(code)
}

/** Ends the session of this page on the server, as another device can. The page isn't told. */
export async function endSession(page: Page): Promise<void> {
  const login = await page.evaluate(() =>
    Object.values<string>(localStorage).find((item) => item.includes('"secret"')),
  )
  await control(page, `sessions/${JSON.parse(login!).session.id}`, 'DELETE')
}
