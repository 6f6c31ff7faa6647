import type { Query } from '@tanstack/react-query'
import { asRecord, isFilled } from '@/lib/valueChecks'
import type { StudyQueryScope } from '../reads/StudyPage'

/** Undefined for a query that study changes don't concern. */
export function studyScopeOf({ meta }: Query): StudyQueryScope | undefined {
  return isFilled(asRecord(meta?.study).space) ? (meta?.study as StudyQueryScope) : undefined
}

/** The words that a detail query shows. Nothing for any other query. */
export function detailIdsOf(scope: StudyQueryScope | undefined): readonly string[] | undefined {
  return scope?.detailIds ?? (scope?.detailId ? [scope.detailId] : undefined)
}
