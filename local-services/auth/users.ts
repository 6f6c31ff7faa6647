import { randomUUID } from 'node:crypto'
import type { AuthUser, EmailAddress, ExternalAccount } from '../authProtocol.ts'
import type { Database } from '../database.ts'
import { authError } from './authError.ts'
import { newId } from './newId.ts'
import { hashPassword } from './passwords.ts'

const SHORTEST_PASSWORD = 8
const EMAIL_ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/
const USERNAME = /^[\w.-]{4,64}$/

export type Provider = ExternalAccount['provider']

type UserRow = {
  id: string
  username: string | null
  password: string | null
  second_factor: number
  primary_email_id: string | null
  created_at: number
  updated_at: number
}
type EmailRow = { id: string; user_id: string; address: string; verified: number }
type ExternalRow = EmailRow & { provider: Provider }

export type Users = ReturnType<typeof createUsers>

export function createUsers(database: Database) {
  const userById = database.prepare<[string], UserRow>('SELECT * FROM users WHERE id = ?')
  const emailById = database.prepare<[string], EmailRow>(
    'SELECT * FROM email_addresses WHERE id = ?',
  )

  const ofEmail = (address: string) =>
    database
      .prepare<[string], EmailRow>(
        'SELECT * FROM email_addresses WHERE address = ? AND verified = 1',
      )
      .get(address.toLowerCase())
  const ofUsername = (username: string) =>
    database.prepare<[string], UserRow>('SELECT * FROM users WHERE username = ?').get(username)
  const ofExternal = (provider: Provider, address: string) =>
    database
      .prepare<[string, string], ExternalRow>(
        'SELECT * FROM external_accounts WHERE provider = ? AND address = ? AND verified = 1',
      )
      .get(provider, address)

  const touch = (userId: string) => {
    // A change within the same millisecond has to show, too.
    database
      .prepare('UPDATE users SET updated_at = max(updated_at + 1, ?) WHERE id = ?')
      .run(Date.now(), userId)
  }

  function addEmail(userId: string, address: string, verified: boolean): string {
    const id = newId('idn')
    database
      .prepare('INSERT INTO email_addresses (id, user_id, address, verified) VALUES (?, ?, ?, ?)')
      .run(id, userId, address.toLowerCase(), verified ? 1 : 0)
    touch(userId)
    return id
  }

  function addExternal(userId: string, provider: Provider, address = ''): string {
    const id = newId('eac')
    database
      .prepare(
        `INSERT INTO external_accounts (id, user_id, provider, address, verified)
         VALUES (?, ?, ?, ?, ?)`,
      )
      .run(id, userId, provider, address, address ? 1 : 0)
    touch(userId)
    return id
  }

  const setPassword = (userId: string, hash: string) => {
    database.prepare('UPDATE users SET password = ? WHERE id = ?').run(hash, userId)
    touch(userId)
  }

  function get(userId: string): AuthUser {
    const user = userById.get(userId)
    if (!user) throw authError(401, 'session_ended')
    const emails = database
      .prepare<[string], EmailRow>('SELECT * FROM email_addresses WHERE user_id = ? ORDER BY rowid')
      .all(userId)
    const externals = database
      .prepare<[string], ExternalRow>(
        'SELECT * FROM external_accounts WHERE user_id = ? ORDER BY rowid',
      )
      .all(userId)
    return {
      id: user.id,
      externalId: null,
      username: user.username,
      passwordEnabled: user.password !== null,
      secondFactorEnabled: user.second_factor === 1,
      primaryEmailAddressId: user.primary_email_id,
      emailAddresses: emails.map(toEmail),
      externalAccounts: externals.map(toExternal),
      createdAt: user.created_at,
      updatedAt: user.updated_at,
    }
  }

  function email(userId: string, id: string): EmailAddress {
    const found = emailById.get(id)
    if (found?.user_id !== userId) throw authError(404, 'resource_not_found')
    return toEmail(found)
  }

  function external(userId: string, id: string): ExternalAccount {
    const found = get(userId).externalAccounts.find((account) => account.id === id)
    if (!found) throw authError(404, 'resource_not_found')
    return found
  }

  return {
    get,
    email,
    external,

    /** By a proven e-mail address, or by user name. */
    findId: (identifier: string): string | undefined =>
      identifier.includes('@') ? ofEmail(identifier)?.user_id : ofUsername(identifier)?.id,

    requireFreeEmail(address: string): void {
      if (ofEmail(address)) throw authError(422, 'form_identifier_exists')
    },

    /** The user and the learning account that belongs to them. */
    create(details: { emailAddress: string; username?: string; passwordHash?: string }): string {
      return database.transaction(() => {
        if (ofEmail(details.emailAddress)) throw authError(422, 'form_identifier_exists')
        if (details.username && ofUsername(details.username)) {
          throw authError(422, 'form_identifier_exists')
        }
        const id = newId('user')
        const now = Date.now()
        database
          .prepare(
            `INSERT INTO users (id, username, password, created_at, updated_at)
             VALUES (?, ?, ?, ?, ?)`,
          )
          .run(id, details.username ?? null, details.passwordHash ?? null, now, now)
        const primary = addEmail(id, details.emailAddress, true)
        database.prepare('UPDATE users SET primary_email_id = ? WHERE id = ?').run(primary, id)
        database
          .prepare('INSERT INTO accounts (id, user_id, created_at) VALUES (?, ?, ?)')
          .run(randomUUID(), id, new Date(now).toISOString())
        return id
      })()
    },

    remove(userId: string): void {
      database.prepare('DELETE FROM users WHERE id = ?').run(userId)
    },

    passwordHash: (userId: string) => userById.get(userId)?.password ?? undefined,
    setPassword,

    addEmail: (userId: string, address: string) => {
      if (ofEmail(address)) throw authError(422, 'form_identifier_exists')
      return toEmail(emailById.get(addEmail(userId, address, false))!)
    },
    markEmailVerified(userId: string, id: string): void {
      const { emailAddress } = email(userId, id)
      const holder = ofEmail(emailAddress)
      if (holder && holder.id !== id) throw authError(422, 'form_identifier_exists')
      database.prepare('UPDATE email_addresses SET verified = 1 WHERE id = ?').run(id)
      touch(userId)
    },
    setPrimaryEmail(userId: string, id: string): void {
      if (email(userId, id).verification.status !== 'verified') {
        throw authError(422, 'form_param_invalid')
      }
      database.prepare('UPDATE users SET primary_email_id = ? WHERE id = ?').run(id, userId)
      touch(userId)
    },
    setSecondFactor(userId: string, enabled: boolean): void {
      database
        .prepare('UPDATE users SET second_factor = ? WHERE id = ?')
        .run(enabled ? 1 : 0, userId)
      touch(userId)
    },

    findIdOfExternal: (provider: Provider, address: string) =>
      ofExternal(provider, address)?.user_id,
    addExternal,
    /** False when this identity belongs to somebody else already. */
    markExternalVerified(userId: string, id: string, address: string): boolean {
      const { provider } = external(userId, id)
      const holder = ofExternal(provider, address)
      if (holder && holder.id !== id) return false
      database
        .prepare('UPDATE external_accounts SET verified = 1, address = ? WHERE id = ?')
        .run(address, id)
      touch(userId)
      return true
    },
    removeExternal(userId: string, id: string): void {
      external(userId, id)
      database.prepare('DELETE FROM external_accounts WHERE id = ?').run(id)
      touch(userId)
    },
  }
}

export function readEmailAddress(value: unknown): string {
  const address = typeof value === 'string' ? value.trim().toLowerCase() : ''
  if (!EMAIL_ADDRESS.test(address)) throw authError(422, 'form_param_invalid')
  return address
}

export function readUsername(value: unknown): string | undefined {
  if (value === undefined || value === null || value === '') return undefined
  if (typeof value !== 'string' || !USERNAME.test(value)) throw authError(422, 'form_param_invalid')
  return value
}

export async function hashNewPassword(value: unknown): Promise<string> {
  if (typeof value !== 'string') throw authError(422, 'form_param_invalid')
  if ([...value].length < SHORTEST_PASSWORD) {
    throw authError(422, 'form_password_length_too_short')
  }
  return hashPassword(value)
}

const status = (row: { verified: number }) => (row.verified ? 'verified' : 'unverified')

const toEmail = (row: EmailRow): EmailAddress => ({
  id: row.id,
  emailAddress: row.address,
  verification: { status: status(row) },
})

const toExternal = (row: ExternalRow): ExternalAccount => ({
  id: row.id,
  provider: row.provider,
  emailAddress: row.address,
  verification: { status: status(row) },
})
