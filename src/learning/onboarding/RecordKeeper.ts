import { toError } from '@/lib/errors/toError'
import type { DeviceOperation } from '@/lib/device/deviceOperations'
import { onboardingRecord } from '@/lib/settings/onboardingRecord'
import type { OnboardingRecord } from '@/lib/settings/onboardingRecord'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { captureProduct } from '@/lib/reporting/productEvents'
import { newOnboardingRecord } from './recordChanges'

export type KeptRecord = {
  record: OnboardingRecord
  /** What was stored has been taken over. From then on only the keeper changes the record. */
  taken: boolean
  saving: boolean
  saveError: Error | null
}

type Save = { record: OnboardingRecord; write?: DeviceOperation<undefined> }
type Change = (record: OnboardingRecord) => OnboardingRecord | null

/** Holds the onboarding record, and saves one change at a time. What comes during a save is dropped. */
export class RecordKeeper {
  readonly #store = createSnapshotStore<KeptRecord>({
    record: newOnboardingRecord(),
    taken: false,
    saving: false,
    saveError: null,
  })
  #failed: Save | null = null

  readonly getSnapshot = this.#store.getSnapshot
  readonly subscribe = this.#store.subscribe

  constructor(stored: OnboardingRecord | null) {
    if (stored) this.take(stored)
  }

  take(record: OnboardingRecord): void {
    if (!this.getSnapshot().taken) this.#store.update({ record, taken: true })
  }

  /** In memory only: the next save carries it. */
  edit(change: Change): void {
    const record = this.#changed(change)
    if (record) this.#store.update({ record })
  }

  /** Tells whether the save has begun. Its failure is published. */
  save(change: Change): boolean {
    const record = this.#changed(change)
    if (record) this.#run({ record }).catch(() => {})
    return record !== null
  }

  /** Saves even while another save is pending, and rejects with its failure. */
  saveNow(change: (record: OnboardingRecord) => OnboardingRecord): Promise<void> {
    return this.#run({ record: change(this.getSnapshot().record) })
  }

  /** Commits the write that failed once more. Tells whether there was one. */
  retry(): boolean {
    if (!this.#failed) return false
    this.#run(this.#failed).catch(() => {})
    return true
  }

  /** Called when the learner goes back to change answers that couldn't be saved. */
  dropFailedSave(): void {
    this.#failed = null
    this.#store.update({ saveError: null })
  }

  #changed(change: Change): OnboardingRecord | null {
    const { record, saving } = this.getSnapshot()
    return saving ? null : change(record)
  }

  async #run(save: Save): Promise<void> {
    this.#failed = null
    this.#store.update({ saving: true, saveError: null })
    try {
      save.write ??= onboardingRecord.set(save.record)
      await save.write.commit()
    } catch (error) {
      this.#failed = save
      const saveError = toError(error)
      this.#store.update({ saving: false, saveError })
      throw error
    }
    if (save.record.completed && !this.getSnapshot().record.completed) {
      captureProduct('onboarding_completed', {})
    }
    // In one update, so that a listener that sees the new record can already save the next one.
    this.#failed = null
    this.#store.update({ record: save.record, saving: false, saveError: null })
  }
}
