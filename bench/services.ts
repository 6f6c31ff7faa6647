/*
 * Starts the local services, gives one learner a long history, and times dictionary searches and
 * feed pages over HTTP. Every request goes through the same helper with the same client and token,
 * so connection and authorization cost both sides alike. What remains of the difference is the
 * work behind the path, plus sending the body.
 */
import { dictionaryQuery } from '@/dictionary/text/dictionarySearch'
import { installedEdict } from '../local-services/api/dictionary/edictShelf.ts'
import { createNodeClient } from '../local-services/nodeClient.ts'
import { startLocalServices } from '../local-services/server.ts'
import { type BenchRow, compare } from './compare.ts'

const HISTORY = { words: 10_000, days: 365 }
/**
 * Kept varied on purpose: a long inflected form, a single letter, a common word, a miss and a
 * pattern with wildcards.
 */
const SEARCHES = ['食べさせられなかった', 'a', 'water', 'no such word', '*ん*ゑ']

/** Each must stay below 50 ms. Bare is a request that the services have nothing to do for. */
export default async function services(): Promise<BenchRow[]> {
  const running = await startLocalServices({ edictFile: installedEdict() })
  const client = createNodeClient(running)
  const learner = await running.control.createAccount({ history: HISTORY })

  // With a body the request is a POST; without one it stays a GET, as for the health check.
  async function ask(path: string, body?: object): Promise<void> {
    const response = await client.fetch(running.url + path, {
      headers: { authorization: `Bearer ${running.control.accessToken(learner)}` },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
    })
    // The body is read to its end before the status is checked: the time then covers the whole
    // answer, and a failure carries its text. Without the throw, a quick error would count as a
    // fast result.
    const text = await response.text()
    if (!response.ok) throw new Error(text)
  }

  const rows: BenchRow[] = []
  async function measure(name: string, path: string, body: object): Promise<void> {
    const times = await compare(
      () => ask(path, body),
      () => ask('/health/live'),
    )
    rows.push({ name, unit: 'ms', ...times })
  }

  for (const text of SEARCHES) {
    const search = { ...dictionaryQuery(text), text, supportLanguage: 'en', count: 60, revision: 4 }
    await measure(`search for "${text}"`, '/v1/dictionary/search', search)
  }
  // Both modes ask for the same page size, so their rows can be compared with each other.
  for (const mode of ['plan', 'recall']) {
    const page = { targetLanguage: 'ja', mode, limit: 8 }
    await measure(`${mode} page after ${HISTORY.words} words`, '/v1/me/learning-feed/pages', page)
  }
  // The client lets go of its connections before the server that they lead to is closed.
  await client.close()
  await running.close()
  return rows
}
