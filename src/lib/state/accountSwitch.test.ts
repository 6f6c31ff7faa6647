/*
 * Checks that work begun for one account ends with `session-ended` once another account has signed
 * in, and that none of its data reaches the next one. The requests are started for Anna and held
 * at the server, Ben signs in, and only after they have all failed are the held answers let go.
 * Then the query cache and the replica are searched for anything that is not Ben's.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { TestAccount } from '../../../local-services/control.ts'
import { aiConsentAction } from '@/lib/actions/accountCloudActions'
import { accountCommand } from '@/lib/commands/accountCommand'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { appApi, contentApi } from '@/lib/app-api/appApi'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { createQueryRead } from '@/lib/query/reads'
import { refreshAccountData, signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { initializeUserData, powerSyncDatabase } from '@/lib/replica/userData'
import { accountSetting } from '@/lib/settings/accountSettings'
import { readAccountSettings } from '@/lib/settings/accountSettingsSnapshot'

const addBook = accountCommand({
  key: 'test.book',
  version: 1,
  decode: String,
  apply: ({ store }, title) =>
    store.execute('INSERT INTO personal_wordbooks (id, title) VALUES (uuid(), ?)', [title]),
})

const application = setUpApplication()
let anna: TestAccount
let ben: TestAccount
let unbind = () => {}

beforeEach(async () => {
  anna = await application.control.createAccount()
  ben = await application.control.createAccount()
  unbind = application.signIn(anna)
  await initializeUserData()
})
afterEach(async () => {
  application.control.clearPlans()
  await signOutPreservingUserData(async () => unbind())
})

/** Each way in which the application asks the server for a learner. */
const askForEverything = (): Record<string, Promise<unknown>> => ({
  request: appApi.getAccountBootstrap(),
  content: contentApi.catalog(),
  read: createQueryRead({
    queryKey: ['growth'],
    queryFn: () => appApi.learningGrowth(anna.spaceId!),
  }).get(),
  snapshot: readAccountSettings(),
  setting: accountSetting({ key: 'speed', defaultValue: 1, decode: Number }).get(),
  refresh: refreshAccountData(),
  command: addBook.prepare('of Anna').cloud.confirm(),
  action: aiConsentAction
    .prepare({ version: '1', accepted: false, owner: accessTokenOwner() })
    .confirm(),
})

/**
 * Turns a promise into a fault code, so it never rejects itself. Work that succeeds gives 'none',
 * which fails the comparison with `session-ended` below.
 */
const faultOf = (work: Promise<unknown>) =>
  work.then(
    () => 'none',
    (error) => error.fault?.code ?? error,
  )

it.each([
  { how: 'signed out', leave: () => signOutPreservingUserData(async () => unbind()) },
  { how: 'was replaced at once', leave: async () => {} },
])('gives no answer to a learner who $how, or to the next one', async ({ leave }) => {
  // A set, so a path that is asked for twice counts once.
  const paths = new Set<string>()
  const { promise: after, resolve: letAnswersCome } = Promise.withResolvers<void>()
  const takeBack = application.control.plan(({ path }) => {
    paths.add(path)
    return { after }
  })
  const asked = Object.entries(askForEverything()).map(
    async ([name, work]) => [name, await faultOf(work)] as const,
  )
  // The account may change only when the requests have reached the server; otherwise some would
  // fail before they were sent, and the test would prove less.
  await expect.poll(() => paths.size).toBe(7)

  await leave()
  unbind = application.signIn(ben)
  const client = getSessionQueryClient()
  // Awaited while the answers are still held: the work has to end because of the switch, not
  // because a reply came in.
  for (const outcome of await Promise.all(asked))
    expect(outcome).toEqual([outcome[0], 'session-ended'])
  letAnswersCome()
  // Gives late answers half a second to arrive. One that was still stored would show up as a query
  // in the cache of the new session.
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(client.getQueryCache().getAll()).toEqual([])

  takeBack()
  await refreshAccountData()
  // One query covers both leaks: a learning space of Anna's would add a row with her id, and her
  // command a row with the title 'of Anna'.
  expect(
    await powerSyncDatabase.getAll(
      'SELECT user_id AS owner FROM learning_spaces UNION ALL SELECT title FROM personal_wordbooks',
    ),
  ).toEqual([{ owner: ben.accountId }])
})
