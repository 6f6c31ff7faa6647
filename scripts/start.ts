// `npm start`: builds the application for the browser, starts the services it talks to, and opens it.
import { build, localSettings, outputFolder } from './build.ts'
import { giveUp, onStop, openApplication, port, startKeptServices } from './openApplication.ts'

// The services come first: what still runs on this port must not lose its files to a new build.
const services = await startKeptServices('npm start', { staticFolder: outputFolder('web') })
onStop(() => void services.close().then(() => process.exit(0)))
await build({ name: 'web', platform: 'web', settings: localSettings(port) }).catch((error: Error) =>
  giveUp(error.message),
)
openApplication(services)
