// `npm run android`: builds the application for an Android emulator and runs it there, with its services
// on this machine. `npm run android -- ADDRESS` does so for a phone: it names this machine's address in
// the network that both are in, and lets that network reach the services.
import { spawn } from 'node:child_process'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { localCertificate } from '../local-services/certificate.ts'
import { environmentOf, localSettings, root, run } from './build.ts'
import { giveUp, port, startKeptServices } from './openApplication.ts'
import { missingAndroidTools } from './phone/missingAndroidTools.ts'
import { trustInDebugBuilds } from './phone/trustInDebugBuilds.ts'

/** Where an emulator finds 127.0.0.1 of the machine that it runs on. */
const HOST_OF_EMULATOR = '10.0.2.2'

const missing = missingAndroidTools(process.env)
if (missing.length > 0) giveUp(`A build for Android needs ${missing.join(',\nand ')}.`)

const [address] = process.argv.slice(2)
const addresses = Object.values(networkInterfaces())
  .flatMap((all) => all ?? [])
  .filter(({ family, internal }) => family === 'IPv4' && !internal)
  .map((each) => each.address)
if (address && !addresses.includes(address)) {
  giveUp(`${address} is no address of this machine. It has ${addresses.join(', ') || 'none'}.`)
}

const host = address ?? HOST_OF_EMULATOR
const certificate = localCertificate(join(root, '.local', host), host)
const services = await startKeptServices('npm run android', {
  host,
  listenOn: address,
  certificate,
  onMail: ({ to, code }) => console.log(`\nCode for ${to}: ${code}\n`),
})

const settings = environmentOf(localSettings(port, host))
console.log('Preparing the Android project…')
await run('expo', ['prebuild', '--platform', 'android', '--no-install'], settings)
  .then(() => trustInDebugBuilds(join(root, 'android'), certificate.cert))
  .catch((error: Error) => giveUp(error.message))

// Asks for the device: the first one that is connected may be the phone when the emulator is meant.
const application = spawn('expo', ['run:android', '--device'], {
  cwd: root,
  env: { ...process.env, ...settings },
  stdio: 'inherit',
})
application.on('error', (error) => giveUp(error.message))
application.on('exit', (code) => void services.close().then(() => process.exit(code ?? 0)))
// Ctrl+C reaches the bundler as well, and the services end after it.
process.on('SIGINT', () => {})
process.once('SIGTERM', () => application.kill())
