import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { spawn } from 'node:child_process'
import { X509Certificate } from 'node:crypto'
import { createServer, type IncomingMessage } from 'node:http'
import { connect, type SecureClientSessionOptions } from 'node:http2'
import { request } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Duplex } from 'node:stream'
import SqliteDatabase from 'better-sqlite3'
import { afterAll, describe, expect, it, onTestFinished } from 'vitest'
import { createCertificate } from './certificate.ts'
import { createNodeClient, lookup } from './nodeClient.ts'
import { startLocalServices } from './server.ts'
import { setUpLocalServices } from './testServices.ts'

const folder = mkdtempSync(join(tmpdir(), 'pelto-static-'))
mkdirSync(join(folder, 'site'))
writeFileSync(join(folder, 'site', 'index.html'), 'application')
writeFileSync(join(folder, 'site', 'app.js'), 'script')
const BUNDLE = `entry-${'0f'.repeat(16)}.js`
const BUNDLE_TEXT = 'script;'.repeat(1000)
writeFileSync(join(folder, 'site', BUNDLE), BUNDLE_TEXT)
const ENGINE_FILES = ['@powersync/wa-sqlite-async-BxkwNY-2.js', '@powersync/worker.js']
mkdirSync(join(folder, 'site', '@powersync'))
for (const file of ENGINE_FILES) writeFileSync(join(folder, 'site', file), 'engine')
writeFileSync(join(folder, 'secret.txt'), 'secret')
afterAll(() => rmSync(folder, { recursive: true, force: true }))

const server = setUpLocalServices({ staticFolder: join(folder, 'site'), controlOverHttp: true })
const text = async (path: string, headers: Record<string, string> = {}) => {
  const response = await server.call(path, { headers })
  return [response.status, await response.text()] as const
}

const signedIn = async () => {
  const account = await server.services.control.createAccount()
  return { ...account, token: server.services.control.accessToken(account) }
}

describe('the application', () => {
  it.each([
    { path: '/', answer: [200, 'application'], why: 'the start page' },
    { path: '/clips/clp_1?view=app', answer: [200, 'application'], why: 'a screen' },
    { path: '//clips', answer: [200, 'application'], why: 'a screen, not another host' },
    { path: '/app.js', answer: [200, 'script'], why: 'a file' },
    { path: '/gone.js', answer: [404, expect.anything()], why: 'a file that is not there' },
    { path: '/v1/gone', answer: [404, expect.anything()], why: 'an endpoint that is not there' },
    { path: '/..%2Fsecret.txt', answer: [404, expect.anything()], why: 'a way out of the folder' },
    { path: `/${'a'.repeat(300)}`, answer: [200, 'application'], why: 'too long for a file' },
    { path: '/app.js/more', answer: [200, 'application'], why: 'below a file' },
  ])('answers a path that is $why', async ({ path, answer }) => {
    expect(await text(path)).toEqual(answer)
  })

  it('is sent compressed to those who can read that', async () => {
    for (const [accepted, encoding] of [
      ['gzip, br', 'br'],
      ['br;q=0', null],
    ] as const) {
      const response = await server.call(`/${BUNDLE}`, { headers: { 'accept-encoding': accepted } })
      expect(response.headers.get('content-encoding')).toBe(encoding)
      expect(await response.text()).toBe(BUNDLE_TEXT)
    }
  })

  it('is kept for good only where the name changes with the content', async () => {
    const caching = async (path: string) => (await server.call(path)).headers.get('cache-control')
    expect(await caching(`/${BUNDLE}`)).toContain('immutable')
    expect([await caching('/'), await caching('/app.js')]).toEqual(['no-cache', 'no-cache'])
    expect(await caching(`/${ENGINE_FILES[0]}`)).toContain('immutable')
    expect(await caching(`/${ENGINE_FILES[1]}`)).toBe('no-cache')
  })
})

describe('media', () => {
  it('plays in ranges, with a ticket for just this file', async () => {
    const { control } = server.services
    const digest = control.addMedia(Buffer.from('0123456789'))
    const { ticket } = control.grantMedia(digest)
    const path = `/v1/media/${digest}?playback=${ticket}`
    expect(await text(path, { range: 'bytes=2-4' })).toEqual([206, '234'])
    expect(await text(path, { range: 'bytes=-3' })).toEqual([206, '789'])
    expect(await text(path, { range: 'bytes=8-' })).toEqual([206, '89'])
    expect((await text(path, { range: 'bytes=10-' }))[0]).toBe(416)
    const other = control.grantMedia('ab'.repeat(32)).ticket
    expect((await text(`/v1/media/${digest}?playback=${other}`))[0]).toBe(401)
    expect((await text(`/v1/media/${digest}`))[0]).toBe(401)

    control.plan({ path: '/v1/media/*', credentials: 'expired' })
    expect((await text(path))[0]).toBe(401)
    control.plan({ path: '/v1/media/*', body: 'broken' })
    await expect(text(path)).rejects.toThrow()
    expect(await text(path)).toEqual([200, '0123456789'])
  })
})

describe('planned faults', () => {
  const live = () => text('/health/live')
  const answer = JSON.stringify({ status: 'ok' })

  it('hit as many requests as planned, with the status, the body or no answer at all', async () => {
    const { control } = server.services
    control.plan({ path: '/health/live', method: 'GET', status: 503, times: 2 })
    expect([await live(), await live()].map(([status]) => status)).toEqual([503, 503])
    control.plan({ path: '/health/live', body: 'repeated' })
    expect(await live()).toEqual([200, answer + answer])
    control.plan({ path: '/health/live', drop: 'answer' })
    await expect(live()).rejects.toThrow()
    expect(await live()).toEqual([200, answer])
  })

  it('can hide that a request took effect', async () => {
    const { control } = server.services
    const { token } = await signedIn()
    const consent = { version: control.settings.aiConsentVersion, accepted: true }
    control.plan({ method: 'PUT', path: '/v1/me/*', status: 500, applied: true })
    const path = '/v1/me/ai-consent'
    expect((await server.ask(path, { method: 'PUT', json: consent, token })).status).toBe(500)
    expect((await server.ask(path, { token })).json.accepted).toBe(true)
  })

  it('can be planned from another process', async () => {
    await server.call('/control/plans', { json: { path: '/health/live', status: 418 } })
    expect((await live())[0]).toBe(418)
  })
})

it('names each request, and the policy in force on the app API', async () => {
  const { headers } = await server.call('/v1/monitoring/config')
  expect(headers.get('x-request-id')).toBeTruthy()
  expect(headers.get('x-mivelo-policy-rev')).toBe('1')
  const refused = await server.call('/v1/me/settings')
  expect(await refused.json()).toMatchObject({
    code: 'UNAUTHENTICATED',
    requestId: refused.headers.get('x-request-id'),
  })
})

it('tells whoever sends too much, and goes on listening', async () => {
  const json = 'x'.repeat(17 * 1024 * 1024)
  const { token } = await signedIn()
  expect((await server.ask('/v1/state/transactions/batch', { json, token })).status).toBe(413)
  expect((await server.ask('/v1/me/ai-consent', { token })).status).toBe(200)
})

it('tells a login that was served under an older contract about the new one', async () => {
  const { token, accountId, sessionId } = await signedIn()
  const { rows } = server.services.control
  rows.put(accountId, 'sync_login_sessions', { id: sessionId, state_contract: 'older' })
  const { stateContract } = (await server.ask('/v1/sync/token', { token })).json
  const login = { id: sessionId, session_id: sessionId, state_contract: stateContract }
  expect(rows.list(accountId, 'sync_login_sessions')).toEqual([login])
})

it('listens to its own name only, or any web page could read the mailbox', async () => {
  const { port, certificate } = server.services
  const status = await new Promise((resolve, reject) => {
    const options = { port, path: '/mailbox', ca: certificate.cert, servername: 'pelto.localhost' }
    request({ ...options, host: '127.0.0.1', headers: { host: `evil.example:${port}` } })
      .on('response', (response) => resolve(response.resume().statusCode))
      .on('error', reject)
      .end()
  })
  expect(status).toBe(421)
})

// Only Linux and Windows have more loopback addresses than one.
const manyLoopbacks = process.platform !== 'darwin'
it.runIf(manyLoopbacks)(
  'serves a phone at an address, but lets only this machine read the mailbox there',
  async () => {
    const host = '127.0.0.1'
    const phone = await startLocalServices({ host, certificate: createCertificate(host) })
    const statusOf = (path: string, localAddress: string) =>
      new Promise((resolve, reject) => {
        request(phone.url + path, { ca: phone.certificate.cert, localAddress, agent: false })
          .on('response', (response) => resolve(response.resume().statusCode))
          .on('error', reject)
          .end()
      })
    const statuses = [
      await statusOf('/health/live', '127.0.0.2'),
      await statusOf('/mailbox', '127.0.0.2'),
      await statusOf('/mailbox', host),
    ]
    await phone.close()
    expect(statuses).toEqual([200, 404, 200])
  },
)

it('has a certificate that can vouch for no other host', () => {
  expect(new X509Certificate(server.services.certificate.cert).ca).toBe(false)
})

it('knows its learners again after a restart, also in a file that lacks the newer tables', async () => {
  const file = join(folder, 'kept', 'services.db')
  const before = await startLocalServices({ file })
  const account = await before.control.createAccount({ wordbooks: ['N5'] })
  const token = before.control.accessToken(account)
  await before.close()
  new SqliteDatabase(file).exec('DROP TABLE study_events; DROP TABLE word_cards').close()

  const after = await startLocalServices({ file })
  const client = createNodeClient(after)
  const { status } = await client.fetch(
    `${after.url}/v1/learning-spaces/${account.spaceId}/feed-state`,
    {
      headers: { authorization: `Bearer ${token}` },
    },
  )
  await client.close()
  await after.close()
  expect(status).toBe(200)
})

it('starts in plain Node.js, though it shares modules with the application', async () => {
  const main = join(import.meta.dirname, 'main.ts')
  const services = spawn(process.execPath, [main, '--memory', '--port', '0'], {
    env: { ...process.env, EDICT_FILE: '' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const [said] = await Promise.race([once(services.stdout, 'data'), once(services, 'exit')])
  services.kill()
  expect(String(said)).toContain('https://pelto.localhost:')
})

it('passes on to a bundler what is the application, from its own pages only', async () => {
  const asked: (string | undefined)[][] = []
  const bundler = createServer((call, response) => {
    asked.push([call.method, call.url, call.headers.host, call.headers.origin])
    call.pipe(response)
  })
  bundler.on('upgrade', (_, socket: Duplex) => {
    socket.write(
      'HTTP/1.1 101 Switching Protocols\r\nupgrade: websocket\r\nconnection: upgrade\r\n\r\n',
    )
    socket.pipe(socket)
  })
  await once(bundler.listen(0, '127.0.0.1'), 'listening')
  const { port } = bundler.address() as AddressInfo
  const services = await startLocalServices({ bundlerPort: port })
  const client = createNodeClient(services)
  onTestFinished(async () => {
    await client.close()
    await services.close()
    bundler.close()
  })

  const init = { method: 'POST', body: 'stack', headers: { origin: services.url } }
  expect(await (await client.fetch(`${services.url}/symbolicate?a=b`, init)).text()).toBe('stack')
  expect(asked).toEqual([['POST', '/symbolicate?a=b', `localhost:${port}`, undefined]])
  expect((await client.fetch(`${services.url}/v1/gone`)).status).toBe(404)

  for (const origin of ['https://elsewhere.test', 'null']) {
    const foreign = { method: 'POST', body: '{}', headers: { origin } }
    expect((await client.fetch(`${services.url}/open-stack-frame`, foreign)).status).toBe(403)
  }
  const headers = { 'transfer-encoding': 'chunked' }
  const withBody = request(services.url, { ca: services.certificate.cert, lookup, headers })
  withBody.end('POST /open-stack-frame HTTP/1.1\r\nhost: localhost\r\n\r\n')
  const [page] = (await once(withBody, 'response')) as [IncomingMessage]
  await once(page.resume(), 'end')
  expect(asked.slice(1)).toEqual([['GET', '/', `localhost:${port}`, undefined]])

  const echo = async (origin: string) => {
    const headers = { connection: 'upgrade', upgrade: 'websocket', origin }
    const { cert } = services.certificate
    const call = request(`${services.url}/hot`, { ca: cert, lookup, headers }).end()
    const [, socket] = (await once(call, 'upgrade')) as [unknown, Duplex]
    socket.write('changed')
    const [answer] = await once(socket, 'data')
    socket.destroy()
    return String(answer)
  }
  await expect(echo(services.url)).resolves.toBe('changed')
  await expect(echo('https://elsewhere.test')).rejects.toThrow('hang up')
})

it('stops also when a page has left before the bundler answered', async () => {
  const bundler = createServer()
  await once(bundler.listen(0, '127.0.0.1'), 'listening')
  onTestFinished(() => void bundler.close())
  const { port } = bundler.address() as AddressInfo
  const services = await startLocalServices({ bundlerPort: port })
  const options = { ca: services.certificate.cert, lookup }
  const browser = connect(services.url, options as SecureClientSessionOptions)
  browser.request({ ':path': '/' }).on('error', () => {})
  const [, answer] = await once(bundler, 'request')
  browser.destroy()
  await once(browser, 'close')
  await services.control.createAccount() // meanwhile the services have noticed
  answer.end('application'.repeat(100_000)) // more than waits in buffers
  await once(answer, 'close')
  await services.close()
})

it('lets an open page wait for a bundler that is still starting', async () => {
  const bundler = createServer((_, response) => response.end('application'))
  await once(bundler.listen(0, '127.0.0.1'), 'listening')
  const { port } = bundler.address() as AddressInfo
  await once(bundler.close(), 'close')
  const services = await startLocalServices({ bundlerPort: port })
  const client = createNodeClient(services)
  onTestFinished(async () => {
    await client.close()
    await services.close()
    bundler.close()
  })

  const page = client.fetch(services.url)
  await client.fetch(`${services.url}/health/live`) // the page's request has arrived before this one's
  bundler.listen(port, '127.0.0.1')
  expect(await (await page).text()).toBe('application')
})
