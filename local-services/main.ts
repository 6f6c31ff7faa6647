// The local services from the command line:
// node local-services/main.ts [--port N] [--memory | --file PATH] [--static FOLDER] [--control]
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { installedEdict } from './api/dictionary/edictShelf.ts'
import { startLocalServices } from './server.ts'

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8443' },
    memory: { type: 'boolean', default: false },
    file: {
      type: 'string',
      default: fileURLToPath(new URL('../.local/services.db', import.meta.url)),
    },
    static: { type: 'string' },
    control: { type: 'boolean', default: false },
  },
})

const services = await startLocalServices({
  port: Number(values.port),
  ...(values.memory ? {} : { file: values.file }),
  ...(values.static ? { staticFolder: values.static } : {}),
  edictFile: installedEdict(),
  controlOverHttp: values.control,
})
console.log(`${services.url}\nCodes that it mails: ${services.url}/mailbox`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void services.close().then(() => process.exit(0)))
}
