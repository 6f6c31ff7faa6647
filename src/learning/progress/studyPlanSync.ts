/*
 * Saves two study limits, the daily target of new words per space and the daily review cap per
 * account, through deferred account actions. A save checks the number, resolves the space and
 * account, hands the change to its action, and only then patches the cached feed state. The action
 * checks its input again in `decode`, turns it into a single row in `submit`, and patches the feed
 * state once more when the change is confirmed. Until then the pending functions tell what is
 * waiting, and `resolveDailyReviewCap` lets that win over the server's value.
 */
import { t } from '@/i18n/translator'
import { deferredAccountAction } from '@/lib/actions/deferredAccountActions'
import { submitDeferredStateRows } from '@/lib/actions/deferredStateRows'
import { appApi } from '@/lib/app-api/appApi'
import { asUuid } from '@/lib/ids/publicIds'
import { stableUuid } from '@/lib/ids/stableUuid'
import { accountSettingsKey } from '@/lib/settings/accountSettingsSnapshot'
import { ContractError } from '@/lib/errors/contractFault'
import type { Stop } from '@/lib/state/stateScope'
import { asRecord, isTime } from '@/lib/valueChecks'
import { DEFAULT_DAILY_REVIEW_CAP, validDailyNewGoal, validDailyReviewCap } from './dailyGoals'
import { getCachedFeedState, patchFeedState, type FeedState } from './feedState'
import { DAILY_READS, GROWTH_READS, invalidateReads, PROGRESS_READS } from './invalidateReads'
import { signedInAccount } from './signedInAccount'

/** `accountId` is the server's UUID of the account. */
type PlanChange = { space: string; accountId: string; recordedAt: string }

/**
 * The flag is needed because a waiting cap may itself be null, which differs from nothing waiting.
 */
export type PendingReviewCap = { hasPending: true; cap: number | null } | { hasPending: false }

/**
 * Goes into both the row's id and its `key` column, so another value here would address another
 * row.
 */
const REVIEW_CAP_SETTING = 'learning.review_cap'

const dailyTargetAction = deferredAccountAction<PlanChange & { target: number }>({
  key: 'learning.daily-new-target.set',
  send: { maxWaitMs: 0 },
  // The input arrives untyped, so it passes the same check as in `saveDailyNewTarget` and fails
  // with the same error.
  decode(input) {
    const change = planChangeOf(input)
    const { target } = asRecord(input)
    if (!change || !validDailyNewGoal(target)) throw invalidDailyTarget()
    return { ...change, target }
  },
  // The row to patch is the space itself, which is why `space` must already be a UUID here.
  submit({ space, accountId, target }, id, signal) {
    const opData = { user_id: accountId, daily_new_target: target }
    const row = { op: 'PATCH', table: 'learning_spaces', id: space, opData } as const
    return submitDeferredStateRows('study-daily-target', id, [row], signal)
  },
  onConfirmed: ({ space, target }) => showConfirmed(space, { dailyNewTarget: target }),
})

const reviewCapAction = deferredAccountAction<PlanChange & { cap: number | null }>({
  key: 'learning.review-cap.set',
  send: { maxWaitMs: 0 },
  decode(input) {
    const change = planChangeOf(input)
    const { cap } = asRecord(input)
    if (!change || !validDailyReviewCap(cap)) throw invalidReviewCap()
    return { ...change, cap }
  },
  // The space isn't sent, since the cap belongs to the account. It travels along only so that
  // `onConfirmed` knows which feed state to patch.
  submit({ accountId, cap }, id, signal) {
    // No cap is written as {"cap":null}, an explicit value, so it can be told from a setting that
    // was never made.
    const value = JSON.stringify({ cap })
    const row = {
      op: 'PUT',
      table: 'account_settings',
      id: stableUuid(['account-setting', accountId, REVIEW_CAP_SETTING].join('\0')),
      opData: { key: REVIEW_CAP_SETTING, value, deleted: 0, import_only: 0 },
    } as const
    return submitDeferredStateRows('study-review-cap', id, [row], signal)
  },
  onConfirmed: ({ space, cap }) => showConfirmed(space, { dailyReviewCap: cap }),
})

/**
 * A bad target rejects before any lookup. The cache is patched after the action has taken the
 * change, so a failed save leaves the shown target as it was.
 */
export async function saveDailyNewTarget(space: string, target: number) {
  if (!validDailyNewGoal(target)) throw invalidDailyTarget()
  const change = await planChangeFor(space)
  const receipt = await dailyTargetAction.save({ ...change, target })
  showSaved(change.space, { dailyNewTarget: target })
  return receipt
}

/** One cap holds for all spaces of the account. Null stands for none. */
export async function saveDailyReviewCap(space: string, cap: number | null) {
  if (!validDailyReviewCap(cap)) throw invalidReviewCap()
  // The account has one cap, but only the feed state of the given space is patched by hand.
  const change = await planChangeFor(space)
  const receipt = await reviewCapAction.save({ ...change, cap })
  showSaved(change.space, { dailyReviewCap: cap })
  return receipt
}

/**
 * The waiting entries belong to the whole account and may concern other spaces, so the last one
 * for this space is taken. Undefined means that none is waiting.
 */
export async function pendingDailyNewTarget(space: string): Promise<number | undefined> {
  const accountId = signedInAccount()
  const spaceUuid = requireSpace(space)
  const entries = await dailyTargetAction.pending(accountId)
  return entries.findLast(({ input }) => input.space === spaceUuid)?.input.target
}

export async function pendingDailyReviewCap(): Promise<PendingReviewCap> {
  const newest = (await reviewCapAction.pending(signedInAccount())).at(-1)
  return newest ? { hasPending: true, cap: newest.input.cap } : { hasPending: false }
}

/**
 * Null and undefined differ here. A waiting null beats a server cap of 20 and gives null; with
 * nothing waiting, a server null stays null, while undefined gives the default.
 */
export function resolveDailyReviewCap(
  pending: PendingReviewCap,
  serverCap: number | null | undefined,
): number | null {
  if (pending.hasPending) return pending.cap
  return serverCap === undefined ? DEFAULT_DAILY_REVIEW_CAP : serverCap
}

export function observeStudyPlanSync(accountId: string): Stop {
  const stops = [dailyTargetAction.observe(accountId), reviewCapAction.observe(accountId)]
  return () => stops.forEach((stop) => stop())
}

export const invalidDailyTarget = () => invalid('invalid-daily-target', t('请输入有效的非负整数。'))
const invalidReviewCap = () => invalid('invalid-review-cap', t('请输入有效的正整数。'))
const invalid = (code: string, message: string) =>
  new ContractError({ code, category: 'validation', recovery: 'change-input', message })

/**
 * Asks the server for the account id only when the feed state of the space isn't cached. Without a
 * cached state, a failed request therefore fails the save.
 */
async function planChangeFor(spaceId: string): Promise<PlanChange> {
  const space = requireSpace(spaceId)
  const accountId =
    getCachedFeedState(space)?.accountId ?? ((await appApi.feedState(space)) as FeedState).accountId
  return { space, accountId, recordedAt: new Date().toISOString() }
}

/**
 * Answers null instead of throwing, so that each `decode` can raise the error of its own field. A
 * readable time is rewritten in ISO form.
 */
function planChangeOf(input: unknown): PlanChange | null {
  const { space, accountId, recordedAt } = asRecord(input)
  if (typeof space !== 'string' || typeof accountId !== 'string' || !isTime(recordedAt)) return null
  return { space, accountId, recordedAt: new Date(recordedAt).toISOString() }
}

/**
 * Renews only the daily reads. The feed state has just been patched, and the server may not hold
 * the change before it is confirmed.
 */
function showSaved(space: string, change: Partial<FeedState>): void {
  patchFeedState(space, () => change)
  invalidateReads({ anywhere: DAILY_READS })
}

/**
 * Once confirmed, the reads fed by the server are renewed as well, so that they take over from the
 * patched value.
 */
function showConfirmed(space: string, change: Partial<FeedState>): void {
  patchFeedState(space, () => change)
  invalidateReads({
    first: [
      PROGRESS_READS.feedState,
      PROGRESS_READS.feedReplica,
      ...accountSettingsKey,
      ...GROWTH_READS,
    ],
    anywhere: DAILY_READS,
  })
}

/**
 * Cached feed states and waiting changes are looked up by this UUID, so each public function that
 * takes a space must convert it first.
 */
function requireSpace(space: string): string {
  const uuid = asUuid('spc_', space)
  if (!uuid) throw new Error('Invalid learning space identity.')
  return uuid
}
