import { useEffect, useEffectEvent } from 'react'
import { useBack } from '@/shell/learnerRoute'

/** An address that leads nowhere, such as an old link, opens the application all the same. */
export default function NotFound() {
  const back = useEffectEvent(useBack())
  useEffect(() => back(), [])
  return null
}
