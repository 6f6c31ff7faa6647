/*
 * Carries the onboarding answers kept on this device to the signed-in account, by way of a queue
 * of deferred uploads. A change of the record wakes a loop that runs one pass at a time, and a
 * pass compares the record with a stored claim before it queues anything. The claim is written
 * after the upload is queued, so a failure between the two leads to a repeated upload and not to a
 * lost one. When the server has confirmed an upload, the cached account settings are marked stale.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { errorText } from '@/lib/errors/errorText'
import { currentAccountId } from '@/lib/http/accessTokens'
import { stableUuid } from '@/lib/ids/stableUuid'
import { accountEndpointContracts } from '@/lib/operationContracts'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { accountSettingsKey } from '@/lib/settings/accountSettingsSnapshot'
import {
  hasOnboardingAnswers,
  onboardingRecord,
  onboardingUploadPayload,
  readOnboarding,
  type OnboardingRecord,
} from '@/lib/settings/onboardingRecord'
import { settingRowId } from '@/lib/settings/settingRows'
import type { Stop } from '@/lib/state/stateScope'
import { debugFail } from '@/lib/telemetry/debugLog'
import { isFilled, isRecord } from '@/lib/valueChecks'
import { deferredAccountAction } from './deferredAccountActions'
import { submitDeferredStateRows } from './deferredStateRows'

/** The account setting that holds the answers. */
export const ONBOARDING_SETTING_KEY = 'onboarding.record'

type OnboardingUpload = { account: string; record: OnboardingRecord }

const { operation, scenarios } = accountEndpointContracts.saveOnboardingRecord

// Each upload gets an id of its own: under that of earlier answers the server would do nothing, and
// a learner who goes back to those answers would keep the later ones.
export const onboardingUploadAction = deferredAccountAction<OnboardingUpload>({
  key: operation,
  send: scenarios.submit.fields.send,
  // A queued input is put through the same payload step as a fresh record, so both have one shape
  // by the time they are submitted. The detour through JSON text is there because the reader takes
  // text.
  decode(input) {
    if (!isRecord(input) || !isFilled(input.account) || !input.record) {
      throw new Error('Invalid onboarding upload payload.')
    }
    const record = onboardingUploadPayload(readOnboarding(JSON.stringify(input.record)))
    return { account: input.account, record }
  },
  // The row id is made from the account and the setting key alone, so later answers replace
  // earlier ones in one row, while `id` tells the uploads apart.
  submit: ({ account, record }, id, signal) =>
    submitDeferredStateRows(
      'onboarding-record',
      id,
      [
        {
          op: 'PUT',
          table: 'account_settings',
          id: settingRowId(account, ONBOARDING_SETTING_KEY),
          opData: {
            key: ONBOARDING_SETTING_KEY,
            value: JSON.stringify(record),
            deleted: 0,
            import_only: 0,
          },
        },
      ],
      signal,
    ),
  onConfirmed: () =>
    void getSessionQueryClient().invalidateQueries({ queryKey: accountSettingsKey }),
})

/** The account whose answers the device holds, and a fingerprint of those that were sent last. */
type OnboardingUploadClaim = { account: string; fingerprint: string }

const uploadClaim = deviceSetting<OnboardingUploadClaim | null>(
  {
    key: 'onboarding.upload-claim',
    defaultValue: null,
    // Null is a valid state: nothing was sent yet, or the answers were cleared. Half a claim is
    // refused, as the pass below compares both fields.
    decode(stored) {
      if (stored === null) return null
      if (!isRecord(stored) || !isFilled(stored.account) || !isFilled(stored.fingerprint)) {
        throw new Error('Invalid onboarding upload claim.')
      }
      return { account: stored.account, fingerprint: stored.fingerprint }
    },
  },
  `${appEnvironment.storageNamespace}:onboarding-upload-claim`,
)

/**
 * Sends what the learner answered on this device to the account, again after each change. The first
 * account that signs in gets the answers, and no other until they are cleared.
 */
export function observeOnboardingUploads(accountId: string): Stop {
  let stopped = false
  let record: OnboardingRecord | null | undefined // undefined: not seen yet
  // `running` keeps passes from overlapping, and `wanted` remembers calls that come in meanwhile.
  // Three changes during one pass lead to one more pass, which takes the latest record.
  let running = false
  let wanted = false
  const isCurrent = () => !stopped && currentAccountId() === accountId

  const upload = async () => {
    wanted = true
    if (running) return
    running = true
    while (wanted && isCurrent()) {
      // Cleared before the pass and not after it, or a change made during the pass would be
      // forgotten. A failed pass is logged and not repeated until the next call.
      wanted = false
      try {
        await uploadOnce()
      } catch (error) {
        debugFail('state', 'onboarding_upload_sync_failed', { reason: errorText(error) })
      }
    }
    running = false
  }

  const uploadOnce = async () => {
    if (record === undefined) {
      const stored = await onboardingRecord.get()
      // Checked again because the subscription may have set a newer record during the read, which
      // the stored one must not replace.
      if (record === undefined) record = stored
    }
    const current = record
    const claim = await uploadClaim.get()
    // The account may have changed during the reads, and the claim must then be left alone.
    if (!isCurrent()) return
    if (!current || !hasOnboardingAnswers(current.answers)) {
      if (claim) await uploadClaim.reset().commit()
      return
    }
    const payload = onboardingUploadPayload(current)
    const fingerprint = stableUuid(['onboarding-snapshot', JSON.stringify(payload)].join('\0'))
    // With a claim of account A for answers X, account B stops here whatever the answers are, and
    // A stops with X. A goes on with Y, and later with X again, since the claim then holds Y.
    if (claim && (claim.account !== accountId || claim.fingerprint === fingerprint)) return
    await onboardingUploadAction.save({ account: accountId, record: payload })
    if (isCurrent()) await uploadClaim.set({ account: accountId, fingerprint }).commit()
  }

  const stopSending = onboardingUploadAction.observe(accountId)
  const unsubscribe = onboardingRecord.subscribe(() => {
    const { data } = onboardingRecord.snapshot()
    // A notification that brings the same value again starts no upload.
    if (!isCurrent() || !data || data.value === record) return
    record = data.value
    void upload()
  })
  // Covers answers that were given before anyone observed them.
  void upload()
  return () => {
    // A pass under way is not cut off, but finds this at its next check.
    stopped = true
    unsubscribe()
    stopSending()
  }
}
