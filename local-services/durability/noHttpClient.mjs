// The engine brings an HTTP client for Node.js that is never used beside `fetch`, and takes longer to
// load than all the rest. Devices that are started hundreds of times do without it.
import { registerHooks } from 'node:module'

const names = ['EnvHttpProxyAgent', 'getGlobalDispatcher', 'ProxyAgent', 'WebSocket']
const url = `data:text/javascript,${names.map((name) => `export const ${name} = null`).join(';')}`

registerHooks({
  resolve: (name, context, next) =>
    name === 'undici' ? { url, shortCircuit: true } : next(name, context),
})
