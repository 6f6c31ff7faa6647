import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'
import type { NetworkReport } from './contract'
import { ignoreBackgroundLoss } from './ignoreBackgroundLoss'

const toReport = ({ type, isConnected, isInternetReachable }: NetworkState): NetworkReport => ({
  type: type ?? 'UNKNOWN',
  isConnected,
  isInternetReachable,
})

export const network = ignoreBackgroundLoss({
  current: async () => toReport(await getNetworkStateAsync()),
  subscribe(listener) {
    const subscription = addNetworkStateListener((state) => listener(toReport(state)))
    return () => subscription.remove()
  },
})
