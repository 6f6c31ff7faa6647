import { LogLevels, PowerSyncDatabase } from '@powersync/web'
import { attachedFiles } from '../attached-files'
import { logger, PreparedConnectionFactory, TABS_SHARE, WORKER } from './browser/connections'
import { listStartFile } from './browser/startFiles'
import { storedName } from './browser/storedName'
import { TabDatabase } from './browser/tabDatabase'
import type { Sql } from './contract'

export const sql: Sql = {
  isBackedUp: false,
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
  // The storage that is named after a file holds the file itself, too.
  deleteFile: (fileName) => attachedFiles.remove(fileName, { attachedTo: fileName }),
}
