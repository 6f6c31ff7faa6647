/*
 * Joins the kana preferences resource with the last edit made here. An edit is prepared, kept in
 * state so that its execution can be watched, and then committed. Until data arrives the defaults
 * are returned.
 */
import { useCallback, useState } from 'react'
import { optionalErrorMessage } from '@/lib/errors/errorMessage'
import { useOperation, useResource } from '@/lib/state/screenBindings'
import { editKanaChartPreferences, kanaChartPreferences } from './kanaChartPreferences'
import { DEFAULT_KANA_PREFERENCES, type KanaChartEdit } from './kanaPreferences'

type Edit = ReturnType<typeof editKanaChartPreferences.prepare>

const shownAsError = () => {}

/** `busy` and `error` follow the last edit that was made through this hook. */
export function useKanaChartPreferences() {
  const { data, error: readError } = useResource(kanaChartPreferences)
  const [lastEdit, setLastEdit] = useState<Edit>()
  const execution = useOperation(lastEdit)?.execution
  const editError = execution && 'error' in execution ? execution.error : null

  const changeAsync = useCallback((edit: KanaChartEdit) => {
    const operation = editKanaChartPreferences.prepare(edit)
    setLastEdit(operation)
    return operation.commit().then(({ result }) => result)
  }, [])

  // After a failed first read both `ready` and `loading` are false, so one isn't the opposite of
  // the other.
  return {
    value: data?.value ?? DEFAULT_KANA_PREFERENCES,
    ready: data !== null,
    loading: data === null && !readError,
    busy: execution?.phase === 'running',
    error: optionalErrorMessage(editError ?? readError, '假名表暂不可用，请重试。'),
    changeAsync,
    // The rejection can be dropped here because the failed execution shows up in `error`. Callers
    // of `changeAsync` have to handle it themselves.
    change: (edit: KanaChartEdit): void => void changeAsync(edit).catch(shownAsError),
    retry(): void {
      // A failed edit is committed again as the same operation. In any other case the resource is
      // refreshed.
      const again = lastEdit && editError ? lastEdit.commit() : kanaChartPreferences.refresh()
      again.catch(shownAsError)
    },
  }
}
