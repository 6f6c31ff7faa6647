// The page that ours is held against: the engine, a video element and a button, and nothing between.
import { appSyncSchema, deviceStateSchema } from '../../src/lib/replica/schema.ts'
import { sql } from '../../src/platform/sql/index.web.ts'

const query = new URLSearchParams(location.search)
const files = [
  { fileName: query.get('device')!, schema: deviceStateSchema },
  { fileName: query.get('account')!, schema: appSyncSchema },
]
await Promise.all(
  files.map(async (file) => (await sql.openDatabase(file)).get('SELECT count(*) FROM ps_crud')),
)

const clip = URL.createObjectURL(await (await caches.match('/bare/clip'))!.blob())
for (const video of document.querySelectorAll('video')) video.src = clip
void document.querySelector('video')!.play()

const card = document.querySelector('p')!
document.querySelector('button')!.onclick = () => void (card.hidden = !card.hidden)
