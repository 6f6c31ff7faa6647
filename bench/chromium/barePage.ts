// The page that ours is held against: the engine, a video element and a button, and nothing between.
import { appSyncSchema, deviceStateSchema } from '../../src/lib/replica/schema.ts'
import { attachedFiles } from '../../src/platform/attached-files/index.web.ts'
import { sql } from '../../src/platform/sql/index.web.ts'

const query = new URLSearchParams(location.search)
const [device, account] = await Promise.all([
  sql.openDatabase({ fileName: query.get('device')!, schema: deviceStateSchema }),
  sql.openDatabase({
    fileName: query.get('account')!,
    schema: appSyncSchema,
    async initializeConnection(connection) {
      const attached = await connection.getAll<{ name: string }>('PRAGMA database_list')
      // A page of the application shares this connection and may have attached the file already.
      if (attached.some(({ name }) => name === 'dictionary')) return
      const dictionary = await attachedFiles.nameOf(query.get('dictionary')!)
      await connection.execute('ATTACH ? AS dictionary', [dictionary])
    },
  }),
])
await Promise.all([
  device.get('SELECT count(*) FROM local_device_values'),
  account.get('SELECT count(*) FROM dictionary.cache_study_packages'),
])

const clip = URL.createObjectURL(await (await caches.match('/bare/clip'))!.blob())
for (const video of document.querySelectorAll('video')) video.src = clip
void document.querySelector('video')!.play()

const card = document.querySelector('p')!
document.querySelector('button')!.onclick = () => void (card.hidden = !card.hidden)
