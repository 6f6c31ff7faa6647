import { useEffect, type ReactNode } from 'react'
import { StartupSurface } from '@/ui/startup/StartupSurface'
import { startNativeUpdateHeartbeat } from './nativeUpdateStore'
import { ServiceConnectivityGate } from './ServiceConnectivityGate'

/** Stands around the whole application from its first frame, before there is anything to show. */
export function StartupUpdateBoundary({ children }: { children?: ReactNode }) {
  return (
    <ServiceConnectivityGate>
      <UpdatePolicyHeartbeat />
      <StartupSurface>{children}</StartupSurface>
    </ServiceConnectivityGate>
  )
}

/** Below the gate: while our services are away there is no policy to ask for. */
function UpdatePolicyHeartbeat() {
  useEffect(startNativeUpdateHeartbeat, [])
  return null
}
