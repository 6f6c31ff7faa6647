// Builds the application for a look in the browser: `npm run web -- [name] [port]`.
// Each name has its own folder below dist/, so several people can build at once.
import { build, localSettings } from './build.ts'

const [name = 'look', port = '8443'] = process.argv.slice(2)
const folder = await build({
  name,
  platform: 'web',
  settings: { ...localSettings(Number(port)), GALLERY: '1' },
})
console.log(folder)
