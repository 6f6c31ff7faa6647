import { useMemo, useState } from 'react'
import {
  courseSubmissionResource,
  retryCourseSubmissions,
} from '@/learning/progress/courseCompletions'
import { courseAccountScope } from '@/learning/progress/courseRecords'
import { accessTokenOwner } from '@/lib/http/accessTokens'
import { errorFromFault } from '@/lib/errors/contractFault'
import { useRead } from '@/lib/state/screenBindings'
import { scopeAccount } from './useCourseSources'

/** How the finished lessons of a scope are getting on, on their way to the server. */
export function useCourseCompletionState(scope: string) {
  const [resource] = useState(() =>
    scopeAccount(scope, accessTokenOwner()) && courseAccountScope(scope)
      ? courseSubmissionResource(scope)
      : undefined,
  )
  const { data, error } = useRead(resource)
  // While the learner signs out, the screen is still there for a moment.
  const fault = error?.category === 'session-ended' ? null : error
  const own = data?.value.filter(({ input }) => input.scope === scope) ?? []
  const isRejected = own.some(({ rejected }) => rejected)
  const isPending = own.some(({ rejected }) => !rejected)
  return useMemo(() => {
    const rejection = isRejected ? new Error('Course completion was rejected.') : null
    return {
      pending: isPending,
      error: fault ? errorFromFault(fault) : rejection,
      retry() {
        if (resource) retryCourseSubmissions(scope).catch(() => {})
      },
    }
  }, [scope, resource, isPending, fault, isRejected])
}
