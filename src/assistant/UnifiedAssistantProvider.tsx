import { createContext, use, useMemo, useState, type ReactNode } from 'react'
import type { AssistantContext } from './AssistantContext'
import { useAiConsent } from './useAiConsent'

export type AssistantSession = Readonly<{
  context: AssistantContext
  prompt?: string
  /** Lets whoever opened the session recognise it. */
  source?: string
}>

export type UnifiedAssistant = Readonly<{
  /** Until there are any, the assistant's page only says so: nothing optional should lead there. */
  hasConversations: boolean
  openAssistant(context: AssistantContext, prompt?: string, source?: string): void
  /** Forgets this session, unless a newer one has taken its place. */
  endSession(session: AssistantSession): void
  requestAiConsent(): Promise<boolean>
}>

// Two contexts: the many who only open the assistant aren't drawn again when somebody does.
const Assistant = createContext<UnifiedAssistant | null>(null)
const Session = createContext<AssistantSession | null>(null)

export const useOptionalUnifiedAssistant = () => use(Assistant)

/** Null while the assistant's page isn't open. */
export const useAssistantSession = () => use(Session)

type UnifiedAssistantProviderProps = {
  /** Goes to the assistant's page. */
  showAssistant: () => void
  children?: ReactNode
}

export function UnifiedAssistantProvider({
  showAssistant,
  children,
}: UnifiedAssistantProviderProps) {
  const { requestConsent } = useAiConsent()
  const [session, setSession] = useState<AssistantSession | null>(null)
  const assistant = useMemo<UnifiedAssistant>(
    () => ({
      hasConversations: false,
      openAssistant(context, prompt, source) {
        setSession({ context, prompt, source })
        showAssistant()
      },
      endSession: (ended) => setSession((current) => (current === ended ? null : current)),
      requestAiConsent: () => requestConsent(),
    }),
    [showAssistant, requestConsent],
  )
  return (
    <Assistant value={assistant}>
      <Session value={session}>{children}</Session>
    </Assistant>
  )
}
