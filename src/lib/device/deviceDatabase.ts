export { getDeviceDatabase } from './openDeviceDatabase'
export type { DeviceReceipt, TransitionIdentity } from './deviceReceipts'
export { installationStorage, type DeviceStorage } from './deviceStorage'
export {
  commitDeviceTransition,
  commitDeviceValue,
  readDeviceValue,
  recoverDeviceTransition,
  type CommittedDeviceValue,
  type DeviceTransition,
  type DeviceValueOperation,
  type TransitionOperation,
} from './deviceValues'
