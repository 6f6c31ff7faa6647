// Builds the application for a look in the browser: `npm run web -- [name] [port] [phone]`.
// Each name has its own folder below dist/, so several people can build at once.
// With "phone" the clips are played by the phone's own code.
import { build, localSettings } from './build.ts'

const [name = 'look', port = '8443', player] = process.argv.slice(2)
const folder = await build({
  name,
  platform: 'web',
  settings: {
    ...localSettings(Number(port)),
    GALLERY: '1',
    ...(player === 'phone' && { PHONE_PLAYER: '1' }),
  },
})
console.log(folder)
