/*
 * Walks through the ways into an account and out of it: sign-up, password, emailed code, second
 * factor, reset, Google, an ended session and deletion. Each test takes a new phone and its own
 * account, so they share only the browser and the services. Accounts come either from the sign-up
 * form or directly from the control endpoint, where signing up isn't the point. After each sign-in
 * seeMainPages is the common check that the learner really got in.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { clickAtRest, newPhone, openApp, picture, press, visit } from './learner.ts'
import { setUpBrowser } from './setUpBrowser.ts'
import { control, enterCode, endSession, openSignIn, signInSheet } from './signIn.ts'

const browser = await setUpBrowser()

const PASSWORD = 'correct horse'

/**
 * The exact match keeps "Email" from also finding "Email or username".
 */
const type = (page: Page, label: string, text: string) =>
  page.getByLabel(label, { exact: true }).fill(text)
/**
 * Only rendered text: innerText leaves out what is hidden by style.
 */
const texts = (page: Page) => page.evaluate(() => document.body.innerText)

/** Signed in, and past everything that has to be fetched first. */
async function seeMainPages(page: Page): Promise<void> {
  // The sheet going away is not enough, as the pages behind it may still be loading; the tab shows
  // that they are there.
  await signInSheet(page).waitFor({ state: 'detached' })
  await page.getByRole('tab', { name: 'Vocabulary' }).waitFor()
}

/**
 * Waits for the feed, which a guest sees too, so that the next step doesn't start on a page that
 * is about to go.
 */
async function signOut(page: Page): Promise<void> {
  await visit(page, '/account-management')
  await press(page, 'Sign out')
  await page.getByTestId('feed-pager').waitFor()
}

it('a new learner signs up, moves to another address, and comes back by every way in', async () => {
  const { page } = await newPhone(browser)
  await openSignIn(page)
  await picture(page, 'sign-in')
  await press(page, 'Sign up')
  await press(page, 'Continue with email')
  // Typed with capitals, while the code is looked up under the address in lower case: both must
  // lead to the same account.
  await type(page, 'Email', 'Fox@Example.com')
  await press(page, 'Continue')
  await enterCode(page, 'fox@example.com')
  await type(page, 'Password', PASSWORD)
  await press(page, 'Continue')
  await seeMainPages(page)

  await visit(page, '/account-management')
  await press(page, 'Email')
  await type(page, 'Email', 'moved@example.com')
  await press(page, 'Continue')
  // The code goes to the new address, not to the one that the account still has.
  await enterCode(page, 'moved@example.com')
  await press(page, 'Verify your email')
  await page.getByText('moved@example.com').waitFor()
  await picture(page, 'account')
  // The app runs in English here, so any Chinese character in the common range would be a text
  // left untranslated.
  expect(await texts(page)).not.toMatch(/[\u4e00-\u9fff]/)
  await press(page, 'Sign out')

  await openSignIn(page)
  await press(page, 'Continue with email or username')
  await type(page, 'Email or username', 'moved@example.com')
  await press(page, 'Continue')
  // The code is offered first, even to an account with a password. The password has to be chosen
  // from there.
  await page.getByLabel('Six-digit code').waitFor()
  await press(page, 'Sign in with your password')
  // A wrong password must leave the form usable: the right one is then filled into the same field,
  // replacing the text.
  await type(page, 'Password', 'wrong')
  await press(page, 'Continue')
  await page.getByText('The email or password is incorrect.').waitFor()
  await type(page, 'Password', PASSWORD)
  await press(page, 'Continue')
  await seeMainPages(page)
  await signOut(page)

  // The third way in, by code alone, follows a sign-out, so nothing of the session before can
  // help.
  await openSignIn(page)
  await press(page, 'Continue with email or username')
  await type(page, 'Email or username', 'moved@example.com')
  await press(page, 'Continue')
  await enterCode(page, 'moved@example.com')
  await seeMainPages(page)
})

it('a careful learner needs a code after the password', async () => {
  const { page } = await newPhone(browser)
  const account = await control(page, 'accounts', 'POST', {
    username: 'careful.fox',
    password: PASSWORD,
  })
  // The second factor is switched on by a request from within the page, with the account's own
  // secret, as the test is about signing in and not about the setting.
  await page.evaluate(
    (secret) =>
      fetch('/auth/v1/user', {
        method: 'PATCH',
        headers: { authorization: `Bearer ${secret}` },
        body: JSON.stringify({ secondFactorEnabled: true }),
      }),
    account.secret as string,
  )
  await openSignIn(page)
  await press(page, 'Continue with email or username')
  await type(page, 'Email or username', 'careful.fox')
  await press(page, 'Continue')
  await type(page, 'Password', PASSWORD)
  await press(page, 'Continue')
  // The password alone must not be enough. The learner signed in by username, but the code goes to
  // the account's address.
  await enterCode(page, account.emailAddress)
  await seeMainPages(page)
})

it('a learner who forgot the password chooses another one and is in', async () => {
  const { page } = await newPhone(browser)
  const account = await control(page, 'accounts', 'POST', {
    username: 'forgetful.fox',
    password: PASSWORD,
  })
  await openSignIn(page)
  await press(page, 'Continue with email or username')
  await type(page, 'Email or username', 'forgetful.fox')
  await press(page, 'Continue')
  // Chosen on the password's way in, without having tried one. The code proves the address, and
  // the new password then signs in directly.
  await press(page, 'Forgot your password?')
  await enterCode(page, account.emailAddress)
  await type(page, 'Password', 'another horse')
  await press(page, 'Continue')
  await seeMainPages(page)
})

it('Google opens in a window of its own, and so do the terms', async () => {
  const { page } = await newPhone(browser, { size: 'small', locale: 'zh-TW' })
  // Listening starts before the window is opened. Awaiting the opening first could miss the event,
  // and the test would hang until its timeout.
  const popup = async (open: () => Promise<void>) => {
    const [window] = await Promise.all([page.waitForEvent('popup'), open()])
    return window
  }
  await press(page, 'AI 講解')
  await picture(page, 'sign-in-small')
  const terms = await popup(() => page.getByRole('link', { name: '服務條款' }).click())
  // The phone is set to zh-TW, and the terms are expected under the script's name, zh-Hant.
  await terms.waitForURL('**/site/zh-Hant/terms')
  await terms.close()
  const consent = await popup(() => press(page, '使用 Google 繼續'))
  // The consent window closes by itself after the press, so its closing is awaited from before the
  // press as well.
  await Promise.all([consent.waitForEvent('close'), press(consent, 'Continue')])
  await page.getByRole('tab', { name: '詞彙' }).waitFor()
})

it('a session that was ended elsewhere asks for a new sign-in; a deleted account is gone', async () => {
  const { context, page } = await newPhone(browser)
  const { emailAddress } = await control(page, 'accounts', 'POST', { password: PASSWORD })
  // Takes the page as an argument because the learner signs in twice, on two pages of the same
  // context.
  const signIn = async (on: Page) => {
    await press(on, 'Continue with email or username')
    await type(on, 'Email or username', emailAddress)
    await press(on, 'Continue')
    await enterCode(on, emailAddress)
    await seeMainPages(on)
  }
  await openSignIn(page)
  await signIn(page)
  // The session ends while the page still believes in it. The page is then closed, so that the
  // next one starts with what the context has stored.
  await endSession(page)
  await page.close()

  // A page in the same context, not a new phone: only there is the old session left to be refused.
  const again = await openApp(context)
  await again.getByText('Sign in to mivelo').waitFor() // open by itself
  await signIn(again)

  await visit(again, '/account-management')
  await press(again, 'Delete account')
  // The page behind has a button with the same name, so the search is limited to the dialog.
  const question = again.getByRole('alertdialog')
  await clickAtRest(question.getByRole('button', { name: 'Delete account' }))
  await again.getByText('Deletion requested').waitFor()
  await picture(again, 'account-deleted')
  await press(again, 'OK')
  // Asking for the deleted address again shows that the account is gone from the services, not
  // just signed out here.
  await openSignIn(again)
  await press(again, 'Continue with email or username')
  await type(again, 'Email or username', emailAddress)
  await press(again, 'Continue')
  await again.getByText('No account uses this email. Please create one first.').waitFor()
})
