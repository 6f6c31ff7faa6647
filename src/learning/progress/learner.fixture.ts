import { afterEach, vi } from 'vitest'
import { setUpApplication } from '../../../local-services/application.ts'
import type { Control } from '../../../local-services/control.ts'
import { publicSpace } from '@/lib/ids/publicIds'
import { ensureAccountData, signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { observeLearningSubmissions } from './learningSubmissions'

export type Learner = Awaited<ReturnType<ReturnType<typeof setUpLearners>['signIn']>>

/** Waits for a state for as long as a busy machine needs. */
export const eventually = <T>(check: () => T | Promise<T>) =>
  vi.waitFor(check, { timeout: 60_000, interval: 10 })

/** Local services for the tests of one file, and learners of the first book to sign in to them. */
export function setUpLearners() {
  const application = setUpApplication()
  let stops: (() => void)[] = []
  let signOut: (() => void) | undefined
  afterEach(async () => {
    for (const stop of stops.reverse()) stop()
    stops = []
    if (signOut) await signOutPreservingUserData(async () => signOut?.())
    signOut = undefined
  })

  return {
    get control() {
      return application.control
    },
    async signIn(options: Parameters<Control['createAccount']>[0] = {}) {
      const { control } = application
      const account = await control.createAccount({ wordbooks: ['N5'], ...options })
      signOut = application.signIn(account)
      await ensureAccountData(true)
      const paths: string[] = []
      control.plan(({ path }) => void paths.push(path))
      return {
        userId: account.userId,
        accountId: account.accountId,
        space: publicSpace(account.spaceId!),
        /** Nothing that is queued leaves the device before this is called. */
        upload: () => void stops.push(observeLearningSubmissions(account.userId)),
        /** Registers a clean-up that runs before the learner is signed out. */
        atEnd: (stop: () => void) => void stops.push(stop),
        events: () => control.learningEvents(account.accountId),
        requests: (ending: string) => paths.filter((path) => path.endsWith(ending)).length,
      }
    },
  }
}
