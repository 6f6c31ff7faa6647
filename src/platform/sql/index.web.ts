import { LogLevels, PowerSyncDatabase } from '@powersync/web'
import { logger, PreparedConnectionFactory, TABS_SHARE, WORKER } from './browser/connections'
import { listStartFile } from './browser/startFiles'
import { storedName } from './browser/storedName'
import { TabDatabase } from './browser/tabDatabase'
import type { Sql } from './contract'

export const sql: Sql = {
  async openDatabase({ fileName, schema, cacheSizeKb, initializeConnection, neededAtStart }) {
    const file = { dbFilename: await storedName(fileName), cacheSizeKb }
    const options = {
      schema,
      logger,
      factory: new PreparedConnectionFactory(file, initializeConnection),
      sync: { worker: WORKER, logLevel: LogLevels.error },
    }
    const database = TABS_SHARE
      ? new TabDatabase(options, { fileName })
      : new PowerSyncDatabase(options)
    if (neededAtStart) database.registerListener({ closed: listStartFile(file) })
    return database
  },
}
