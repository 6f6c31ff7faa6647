import type { ReactNode } from 'react'
import { updates } from '@/platform/updates'
import { StartupSurface } from '@/ui/startup/StartupSurface'
import { NativeForceUpdateGate } from './NativeForceUpdateGate'
import { ServiceConnectivityGate } from './ServiceConnectivityGate'
import { ConnectedStartupUpdate } from './startup/ConnectedStartupUpdate'

/**
 * Stands around the whole application from its first frame, before there is anything to show. While
 * our services are away there is no policy to ask for, so their gate is the outer one.
 */
export function StartupUpdateBoundary({ children }: { children?: ReactNode }) {
  const { enabled, channel, runtimeVersion: runtime } = updates
  return (
    <ServiceConnectivityGate>
      <NativeForceUpdateGate>
        {enabled && channel && runtime ? (
          <ConnectedStartupUpdate channel={channel} runtime={runtime}>
            {children}
          </ConnectedStartupUpdate>
        ) : (
          <StartupSurface>{children}</StartupSurface>
        )}
      </NativeForceUpdateGate>
    </ServiceConnectivityGate>
  )
}
