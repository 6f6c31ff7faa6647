// SQLite's own words: its result codes don't survive the way out of the engine's threads.
const DAMAGE = /file is not a database|is malformed|malformed database schema/

/** Whether a statement, or the opening of a file, failed since the file is damaged. */
export const reportsDamage = (error: unknown): boolean => DAMAGE.test(String(error))
