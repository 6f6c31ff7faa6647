// For tests only.
import { afterEach, beforeEach, vi } from 'vitest'
import { ensureAccountData, signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { setUpApplication } from './application.ts'
import { loadContent } from './content/loadContent.ts'
import type { Control, TestAccount } from './control.ts'

/** Each test of the file begins with a new learner, signed in, whose data is on the device. */
export function setUpSignedInLearner(options: Parameters<Control['createAccount']>[0] = {}) {
  const application = setUpApplication()
  let account: TestAccount
  let unbind = () => {}
  const signOut = () => signOutPreservingUserData(async () => unbind())
  const signIn = async () => {
    unbind = application.signIn(account)
    await ensureAccountData()
  }

  beforeEach(async () => {
    account = await application.control.createAccount(options)
    await signIn()
    // The dictionary belongs to the device, and so outlives the learner of the test before.
    for (const table of ['entries', 'members', 'packages']) {
      await powerSyncDatabase.execute(`DELETE FROM cache_study_${table}`)
    }
  })
  afterEach(async () => {
    vi.useRealTimers()
    vi.restoreAllMocks()
    await signOut()
  })

  return {
    get control() {
      return application.control
    },
    get account() {
      return account
    },
    /** The UUID of the learner's space. */
    get space() {
      return account.spaceId!
    },
    signIn,
    signOut,
    /** The first column of what this statement selects from the replica. */
    async values(sql: string, parameters: unknown[] = []): Promise<unknown[]> {
      const rows = await powerSyncDatabase.getAll<object>(sql, parameters)
      return rows.map((row) => Object.values(row)[0])
    },
    /** Holds back the next request to this path. `arrived` settles when it is waiting. */
    holdRequest(path: string) {
      const [arrival, release] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
      const stop = application.control.plan((request) => {
        if (!request.path.endsWith(path)) return undefined
        stop()
        arrival.resolve()
        return { after: release.promise }
      })
      return { arrived: arrival.promise, release: release.resolve }
    },
  }
}

export const sampleWord = (text: string) => loadContent().words.find(({ word }) => word === text)!

/** The same id for the same number. */
export const madeUpUuid = (number: number) =>
  `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`
