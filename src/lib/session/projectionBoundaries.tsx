import type { QueryClient } from '@tanstack/react-query'
import { useEffect, useState, type ReactNode } from 'react'
import { appEnvironment } from '@/config/appEnvironment'
import { useInterfaceLanguage } from '@/i18n/translator'
import { getSessionQueryClient, queryOwner } from '@/lib/query/accountSession'
import { observeListSnapshots, type ListSnapshotObserver } from '@/lib/query/listSnapshots'
import { appState } from '@/platform/app-state'
import { sessionMemory } from './sessionMemory'

/** Mounts everything below it afresh when the interface language changes. */
export function AppLanguageBoundary({ children }: { children: ReactNode }) {
  const language = useInterfaceLanguage()
  return (
    <ProjectionBoundary key={language} projection={language}>
      {children}
    </ProjectionBoundary>
  )
}

/** Keeps what was fetched for one language from being shown in another. */
export function ProjectionBoundary({
  projection,
  children,
}: {
  projection: string
  children: ReactNode
}) {
  // Not in an effect: the children's first draw must find neither old texts nor empty lists.
  const [lists] = useState(() => startProjection(projection))
  useEffect(() => {
    const stop = appState.subscribe((state) => {
      if (state !== 'active') void lists.flush()
    })
    return () => {
      stop()
      lists.dispose()
    }
  }, [lists])
  return children
}

function startProjection(language: string): ListSnapshotObserver {
  const client = getSessionQueryClient()
  const memory = sessionMemory()
  if (memory.get('projection') !== language) replaceQueryProjection(client)
  memory.set('projection', language)
  const [accountId, sessionId] = queryOwner()
  const namespace = appEnvironment.storageNamespace
  return observeListSnapshots(client, { namespace, accountId, sessionId, language })
}

export function replaceQueryProjection(client: QueryClient): void {
  client.removeQueries({ predicate: ({ meta }) => meta?.languageIndependent !== true })
}
