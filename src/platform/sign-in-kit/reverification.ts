import { useLayoutEffect, useMemo, useRef } from 'react'
import type { ReverificationDemand, ReverifiedCall } from './contract'

type DemandOf = (error: unknown) => { level?: string } | undefined
type OnDemand = (demand: ReverificationDemand) => void

/** What a call fails with when the learner didn't prove again who they are. */
class ReverificationCancelledError extends Error {
  override name = 'ReverificationCancelledError'
}

/** The runner of a kit whose errors tell by `demandOf` what they demand, always the same one. */
export function useReverifiedCall(demandOf: DemandOf, onDemand: OnDemand): ReverifiedCall {
  const latest = useRef(onDemand)
  useLayoutEffect(() => void (latest.current = onDemand))
  return useMemo(
    () => (call) => callReverified(call, demandOf, (demand) => latest.current(demand)),
    [demandOf],
  )
}

/** Makes the call, and once more after the demand that it met with was fulfilled. */
async function callReverified<Result>(
  call: () => Promise<Result>,
  demandOf: DemandOf,
  onDemand: OnDemand,
): Promise<Result> {
  try {
    return await call()
  } catch (error) {
    const demand = demandOf(error)
    if (!demand) throw error
    await new Promise<void>((complete, reject) => {
      const cancel = () => reject(new ReverificationCancelledError('The learner was not verified.'))
      onDemand({ level: demand.level, complete, cancel })
    })
    return call()
  }
}
