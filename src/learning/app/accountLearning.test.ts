import { QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import { publicWordbook } from '@/lib/ids/publicIds'
import { createSessionQueryClient, getSessionQueryClient } from '@/lib/query/accountSession'
import { signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { prepareInterfaceLanguage } from '@/learning/study/languagePreference'
import { accountLearningQuery } from './accountLearning'

const application = setUpApplication()
let signOut = () => {}
let initializations = 0

beforeEach(() => {
  application.control.plan(({ path }) => {
    if (path === '/v1/account/learning/initialize') initializations += 1
    return undefined
  })
})
afterEach(() => signOutPreservingUserData(async () => signOut()))

const signIn = async (account: { withoutSpace?: boolean } = {}) => {
  initializations = 0
  const login = await application.control.createAccount(account)
  signOut = application.signIn(login)
  return login
}
const read = () => {
  const client = getSessionQueryClient()
  return client.fetchQuery({ ...accountLearningQuery(client, 'zh-Hant'), staleTime: 0 })
}

it('lets the server create what a new account lacks, once, and then knows it itself', async () => {
  await signIn({ withoutSpace: true })
  const [first, second] = await Promise.all([read(), read()])
  expect(first).toMatchObject({ targetLanguage: 'ja', supportLanguage: 'zh-Hant' })
  expect(second).toEqual(first)
  expect(await read()).toMatchObject({
    scopeId: first.scopeId,
    activeWordbooks: [{ wordbookId: first.activeWordbooks[0]!.wordbookId }],
  })
  expect(initializations).toBe(1)
})

it('finds the chosen wordbooks on the device, named in the language of the learner', async () => {
  await signIn()
  const before = await read()
  const mine = '11111111-0000-4000-8000-000000000000'
  const bought = '22222222-0000-4000-8000-000000000000'
  await powerSyncDatabase.execute(
    `INSERT INTO personal_wordbooks (id, space_id, title, selected_at)
     SELECT ?, id, 'Mine', '2024-05-01' FROM learning_spaces`,
    [mine],
  )
  await powerSyncDatabase.execute(
    `INSERT INTO cache_wordbooks (id, title, description, translations)
     VALUES (?, '基础', ' ', '{"en":{"title":" Basics ","description":"First words"}}')`,
    [bought],
  )
  await powerSyncDatabase.execute(
    'INSERT INTO space_active_wordbooks (id, space_id, wordbook_id) SELECT uuid(), id, ? FROM learning_spaces',
    [bought],
  )
  expect(await read()).toEqual({
    ...before,
    activeWordbooks: [
      { wordbookId: publicWordbook(bought), title: 'Basics', description: 'First words' },
      { wordbookId: publicWordbook(mine), title: 'Mine' },
    ],
  })
  expect(initializations).toBe(0)
})

it('follows the choice of a language also while a chosen wordbook is no longer published', async () => {
  await signIn()
  const { scopeId } = await read()
  await powerSyncDatabase.execute(
    'INSERT INTO space_active_wordbooks (id, space_id, wordbook_id) SELECT uuid(), id, uuid() FROM learning_spaces',
  )
  expect((await read()).supportLanguage).toBe('en')
  await prepareInterfaceLanguage(scopeId, 'zh-CN').commit()
  expect((await read()).supportLanguage).toBe('zh-CN')
})

it('begins with what the last start knew of this account, until it has signed out', async () => {
  const login = await signIn()
  const learning = await read()
  const restarted = () => {
    const client = createSessionQueryClient()
    const query = { ...accountLearningQuery(client, 'en'), enabled: false }
    return new QueryObserver(client, query).getCurrentResult()
  }
  expect(restarted()).toMatchObject({ data: learning, dataUpdatedAt: 0 })

  const other = application.signIn({ ...login, userId: 'user_other' })
  expect(restarted().data).toBeUndefined()
  other()

  application.signIn(login)
  expect(restarted().data).toEqual(learning)
  await signOutPreservingUserData(async () => {})
  expect(restarted().data).toBeUndefined()
})
