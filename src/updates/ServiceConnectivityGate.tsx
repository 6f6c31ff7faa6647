/*
 * Shows its children until the connectivity store reports the status unavailable, then puts the
 * startup surface with a notice over it in their place. The observer starts once the gate is
 * mounted, and changes in the store redraw it.
 */
import { useEffect, useSyncExternalStore, type ReactNode } from 'react'
import {
  getServiceConnectivitySnapshot,
  recheckServiceConnectivity,
  startServiceConnectivityObserver,
  subscribeServiceConnectivity,
} from '@/lib/connectivity/serviceConnectivity'
import { ServiceConnectivityScreen } from './ServiceConnectivityScreen'
import { StartupSurface } from '@/ui/startup/StartupSurface'

/** Replaces the application with a notice while our services can't be reached. */
export function ServiceConnectivityGate({ children }: { children?: ReactNode }) {
  useEffect(startServiceConnectivityObserver, [])
  const { status, checking } = useSyncExternalStore(
    subscribeServiceConnectivity,
    getServiceConnectivitySnapshot,
    getServiceConnectivitySnapshot,
  )
  // The children leave the tree here, so state held in their components is lost and they mount
  // afresh afterwards.
  if (status !== 'unavailable') return children
  return (
    <StartupSurface
      overlay={
        <ServiceConnectivityScreen checking={checking} onRecheck={recheckServiceConnectivity} />
      }
    />
  )
}
