import { useLayoutEffect, useRef } from 'react'
import { errorText } from '@/lib/errors/errorText'
import type { ReadContract } from '@/lib/query/reads'
import { useRead } from '@/lib/state/screenBindings'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { debugFail } from '@/lib/telemetry/debugLog'

/** What every form has. It begins empty. */
type FormState = { saving?: boolean; draft?: string; error?: string; notice?: string }

/** One opening of the form, for one account. A save may outlast it. */
export class FormVisit {
  readonly #read: ReadContract
  #prepared: { value: unknown; commit(): Promise<unknown> } | undefined
  shown = true
  saving = false

  constructor(read: ReadContract) {
    this.#read = read
  }

  /** The account is still the one that is signed in. */
  get isActive(): boolean {
    return this.#read.snapshot().availability === 'active'
  }

  get isCurrent(): boolean {
    return this.shown && this.isActive
  }

  /** After a failure, the same value commits the same operation again, and not a second one. */
  async commit<Result>(
    value: unknown,
    prepare: () => { commit(): Promise<Result> },
  ): Promise<Result> {
    if (!this.#prepared || this.#prepared.value !== value) {
      const operation = prepare()
      this.#prepared = { value, commit: () => operation.commit() }
    }
    const result = await this.#prepared.commit()
    this.#prepared = undefined
    return result as Result
  }
}

/** The state of a form over one read. Another read, as of another account, begins it afresh. */
export function useSettingForm<Value>(name: string, read: ReadContract<Value>) {
  const { data, error: readFault } = useRead(read)
  const [last, setLast] = useUnfinished<FormState & { read: typeof read }>(
    `setting:${name}`,
    () => ({ read }),
    ({ draft }) => ({ read, draft }),
  )
  const state: FormState = last.read === read ? last : {}
  const edit = (change: FormState) =>
    setLast((now) => ({ ...(now.read === read && now), ...change, read }))

  const visit = useRef<FormVisit>(null)
  useLayoutEffect(() => {
    const current = new FormVisit(read)
    visit.current = current
    return () => {
      current.shown = false
    }
  }, [read])

  return {
    ...state,
    saving: state.saving ?? false,
    stored: data?.value,
    readFault,
    loading: !data && !readFault,
    edit,

    /** One at a time. `describeFailure` is asked only while the learner is still there to read it. */
    async save(
      work: (visit: FormVisit) => Promise<void>,
      describeFailure: (error: unknown) => string,
    ): Promise<void> {
      const { current } = visit
      if (!current?.isCurrent || current.saving) return
      current.saving = true
      edit({ saving: true, error: undefined, notice: undefined })
      try {
        await work(current)
      } catch (error) {
        if (current.isCurrent) edit({ error: describeFailure(error) })
      } finally {
        current.saving = false
        if (current.isCurrent) edit({ saving: false })
      }
    },
  }
}

/** For what follows a save: the setting is saved by then, whatever becomes of this step. */
export async function attempt(failure: string, step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    debugFail('state', failure, { reason: errorText(error) })
  }
}
