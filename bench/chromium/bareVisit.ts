// The page that a first visit is held against: it opens the engine, then shows a button.
import { deviceStateSchema } from '../../src/lib/replica/schema.ts'
import { sql } from '../../src/platform/sql/index.web.ts'

const device = await sql.openDatabase({ fileName: 'bare.db', schema: deviceStateSchema })
await device.init()
document.querySelector('button')!.hidden = false
