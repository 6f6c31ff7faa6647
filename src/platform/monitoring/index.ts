import type { Monitoring } from './contract'
import type * as HostedClient from './hostedClient'
import { silentClient } from './silentClient'

// A build without an address for reports doesn't pay for loading the client: it is the largest library
// of the start that nothing on the first screen needs.
export const monitoring: Monitoring = process.env.EXPO_PUBLIC_MONITORING_DSN
  ? (require('./hostedClient') as typeof HostedClient).monitoring
  : silentClient
