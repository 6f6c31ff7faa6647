import { createSnapshotStore } from '@/lib/state/snapshotStore'

export type DeviceEnvironmentSnapshot = Readonly<{
  /** The platform's own word for the kind of connection. */
  networkType: string
  /** Null until the first report. Only `false` means that there is no connection. */
  connected: boolean | null
  foreground: boolean
  /** Whether our services answered when they were last asked. */
  servicesAvailable: boolean
}>

const store = createSnapshotStore<DeviceEnvironmentSnapshot>({
  networkType: 'unknown',
  connected: null,
  foreground: true,
  servicesAvailable: true,
})

export const deviceEnvironment = store.getSnapshot
export const subscribeDeviceEnvironment = store.subscribe

export function setDeviceNetwork(networkType: string, connected: boolean | null): void {
  store.update({ networkType, connected })
}

export function setDeviceForeground(foreground: boolean): void {
  store.update({ foreground })
}

export function setDeviceServicesAvailable(servicesAvailable: boolean): void {
  store.update({ servicesAvailable })
}
