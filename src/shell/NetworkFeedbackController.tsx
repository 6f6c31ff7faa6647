import { useLayoutEffect } from 'react'
import { usePresentNotice } from '@/ui/toasts/statusToasts'
import { startNetworkFeedback } from './networkFeedback'

/** Shows the notices about the network. Draws nothing itself. */
export function NetworkFeedbackController() {
  const present = usePresentNotice()
  useLayoutEffect(() => startNetworkFeedback(present), [present])
  return null
}
