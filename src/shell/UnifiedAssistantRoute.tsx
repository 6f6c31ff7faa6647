import { useEffect, useEffectEvent } from 'react'
import { AssistantScreen } from '@/assistant/AssistantScreen'
import {
  useAssistantSession,
  useOptionalUnifiedAssistant,
} from '@/assistant/UnifiedAssistantProvider'
import { useBack } from './learnerRoute'

export function UnifiedAssistantRoute() {
  const assistant = useOptionalUnifiedAssistant()
  const session = useAssistantSession()
  // However the page is left, also by a swipe or the back key: the clip below waits for this.
  const end = useEffectEvent(() => session && assistant?.endSession(session))
  useEffect(() => () => void end(), [])
  return <AssistantScreen context={session?.context} onBack={useBack()} />
}
