import type { ReactNode } from 'react'
import { StartupSurface } from '@/ui/startup/StartupSurface'
import { NativeForceUpdateGate } from './NativeForceUpdateGate'
import { ServiceConnectivityGate } from './ServiceConnectivityGate'

/**
 * Stands around the whole application from its first frame, before there is anything to show. While
 * our services are away there is no policy to ask for, so their gate is the outer one.
 */
export function StartupUpdateBoundary({ children }: { children?: ReactNode }) {
  return (
    <ServiceConnectivityGate>
      <NativeForceUpdateGate>
        <StartupSurface>{children}</StartupSurface>
      </NativeForceUpdateGate>
    </ServiceConnectivityGate>
  )
}
