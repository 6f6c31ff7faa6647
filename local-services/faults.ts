import type { IncomingMessage } from 'node:http'

/** What goes wrong with one request. */
export type Fault = {
  delayMs?: number
  /** The request waits until this is settled. */
  after?: Promise<unknown>
  /** Answers with this status, and `json` when given, in place of the real answer. */
  status?: number
  json?: unknown
  /** With `status`: the request takes effect all the same. The caller can't know. */
  applied?: boolean
  /** The connection breaks: before the request took effect, or after it. */
  drop?: 'request' | 'answer'
  /** The answer comes cut in half, or twice, or as a function rewrites its text. */
  body?: 'broken' | 'repeated' | ((text: string) => string)
  /** Tokens, tickets and logins count as expired. */
  credentials?: 'expired'
}

export type PlannedFault = Fault & {
  method?: string
  /** The whole path. An asterisk stands for any text. */
  path: string
  /** For this many requests; 1 when left out. */
  times?: number
}

/** `incoming` is for a closer look. Who reads its body has to answer with a status, too. */
type Arrival = { method: string; path: string; incoming: IncomingMessage }
export type FaultRule = (request: Arrival) => Fault | undefined

export type Faults = ReturnType<typeof createFaults>

/** Switches for tests: which requests go wrong, and how. */
export function createFaults() {
  const rules = new Set<FaultRule>()
  return {
    /** Returns what takes the plan back. A function decides anew for each request. */
    plan(planned: PlannedFault | FaultRule): () => void {
      const rule = typeof planned === 'function' ? planned : countedRule(planned)
      rules.add(rule)
      return () => void rules.delete(rule)
    },
    clear: () => rules.clear(),
    of(request: Arrival): Fault {
      for (const rule of rules) {
        const fault = rule(request)
        if (fault) return fault
      }
      return {}
    },
  }
}

function countedRule({ method, path, times = 1, ...fault }: PlannedFault): FaultRule {
  const pattern = new RegExp(`^${path.split('*').map(RegExp.escape).join('.*')}$`)
  let left = times
  return (request) => {
    const hit = left > 0 && (!method || method === request.method) && pattern.test(request.path)
    if (!hit) return undefined
    left -= 1
    return fault
  }
}
