import { randomUUID } from 'node:crypto'
import { loadContent } from '../content/loadContent.ts'
import type { Control } from '../control.ts'
import type { TableName } from '../sync/tables.ts'
import type { setUpLocalServices } from '../testServices.ts'

export const DAY_MS = 86_400_000
export const NOON = '2026-03-02T12:00:00.000Z'
export const firstBook = () => loadContent().books[0]!

export type Item = { identityId: string; clipId: string; kind: string; cardRevision: number }
type Answer = { displayedRevision?: number; eventId?: string; reviewedAt?: string }

/** A learner of the first book, and short ways to do what their device would. */
export async function newLearner(
  server: ReturnType<typeof setUpLocalServices>,
  options: Parameters<Control['createAccount']>[0] = {},
) {
  const { control } = server.services
  const account = await control.createAccount({ wordbooks: ['N5'], ...options })
  const token = control.accessToken(account)
  const space = `/v1/learning-spaces/${account.spaceId}`
  const now = () => new Date(control.clock.now()).toISOString()

  const ask = (path: string, json?: object) =>
    server.ask(path.startsWith('/') ? path : `${space}/${path}`, { token, json })
  const send = (event: object, key = randomUUID()) =>
    server.ask(`${space}/learning-events`, {
      token,
      json: { eventId: key, reviewedAt: now(), ...event },
      headers: { 'idempotency-key': key },
    })
  const meet = (identityId: string, resolution: object, more: object) =>
    send({ identityId, clipId: loadContent().clips[0]!.id, resolution, ...more })
  const page = (mode: string, cursor: string | null = null) =>
    ask('/v1/me/learning-feed/pages', { targetLanguage: 'ja', mode, limit: 3, cursor })

  return {
    ...account,
    token,
    space,
    ask,
    send,
    page,
    read: async (path: string) => (await ask(path)).json,
    watch: (word: string, more = {}) =>
      meet(word, { action: 'advance_no_question', watchCompletion: 'ended' }, more),
    recall: (word: string, recalled: boolean, { displayedRevision, ...more }: Answer = {}) =>
      meet(word, { action: 'recall_meaning', displayedRevision, recalled }, more),

    /** All pages of a mode. */
    async feed(mode: string): Promise<Item[]> {
      const items: Item[] = []
      let cursor: string | null = null
      do {
        const { json } = await page(mode, cursor)
        items.push(...json.items)
        cursor = json.nextCursor
      } while (cursor)
      return items
    },

    /** As an upload would. Rows with the same id replace each other. */
    put(
      table: TableName,
      row: { id?: string; [column: string]: string | number | null | undefined },
    ) {
      const { id = randomUUID() } = row
      const held = control.rows.get(account.accountId, table, id)
      control.rows.put(account.accountId, table, {
        ...held,
        space_id: account.spaceId,
        updated_at: now(),
        ...row,
        id,
      })
    },
  }
}
