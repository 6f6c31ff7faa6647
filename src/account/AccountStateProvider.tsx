import { useMemo, type ComponentProps } from 'react'
import { StateProvider } from '@/lib/session/StateProvider'
import { useStartupHold } from '@/ui/startup/useStartupHold'
import { useAuth } from './AuthProvider'

type Props = Pick<ComponentProps<typeof StateProvider>, 'children' | 'observers'>

/** Mounts a fresh state for each session, so that nothing of one leaks into the next. */
export function AccountStateProvider({ children, observers }: Props) {
  const { session, loading } = useAuth()
  const accountId = session?.user.id ?? null
  const sessionId = session?.id ?? null
  const owner = useMemo(() => [accountId, sessionId] as const, [accountId, sessionId])
  if (useStartupHold(loading)) return null
  return (
    <StateProvider key={sessionId ?? 'anonymous'} owner={owner} observers={observers}>
      {children}
    </StateProvider>
  )
}
