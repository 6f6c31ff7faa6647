import type { ReverificationDemand } from './contract'

/** What a call fails with when the learner didn't prove again who they are. */
class ReverificationCancelledError extends Error {
  override name = 'ReverificationCancelledError'
}

/** Makes the call, and once more after the demand that it met with was fulfilled. */
export async function callReverified<Result>(
  call: () => Promise<Result>,
  demandOf: (error: unknown) => { level?: string } | undefined,
  onDemand: (demand: ReverificationDemand) => void,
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
