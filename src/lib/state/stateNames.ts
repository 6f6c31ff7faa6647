const KEY = /^[a-z][a-z0-9_.-]{0,95}$/
const LONGEST_SUBJECT = 256

/** Names a setting or a kind of write. Stored rows and receipts carry it, so it stays for good. */
export const isStateKey = (key: unknown): key is string => typeof key === 'string' && KEY.test(key)

/** What a write is about. */
export const isSubject = (subject: unknown): subject is string =>
  typeof subject === 'string' && subject !== '' && subject.length <= LONGEST_SUBJECT
