/*
 * Runs preparing, storing and removing packages together against a locally set up application, and
 * replaces single ports where a case needs a failure or a certain moment. `prepare` starts a
 * preparation with the usual ports and gathers its reports. One account is signed in for all
 * tests, since a download needs a token, and the content is cleared after each test, so the next
 * one begins with nothing installed.
 */
import { createHash } from 'node:crypto'
import { writeFileSync } from 'node:fs'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { getDeviceQueryClient } from '@/lib/query/client'
import { files } from '@/platform/files'
import { locationOf } from '@/platform/files/index.node'
import { setUpApplication } from '../../../local-services/application.ts'
import { publishedEdition } from '../../../local-services/api/course/publishedCourse.ts'
import type { ContentDescriptor } from '../model/contentDescriptor'
import { contentFilePorts } from './contentFilePorts'
import { CONTENT_ROOT, packageFile } from './contentFiles'
import type { ContentProgress } from '@/lib/query/contentProgress'
import type { ContentPorts, ContentResourceSpec } from './ContentResourceSpec'
import {
  clearContentResources,
  contentResourceUsage,
  installedContent,
  removeContentResources,
} from './contentStorage'
import { createContentResource } from './createContentResource'
import { prepareContent } from './prepareContent'

const application = setUpApplication()
const PACKAGES = '/v1/content/packages/*'
const [first, second] = publishedEdition('en').entries
const { descriptor } = first!

/**
 * `published` is a function, so a test can change what is published between two calls. The decoded
 * value is just the id of the package.
 */
const specOf = (
  key: string,
  published: () => ContentDescriptor | null = () => descriptor,
): ContentResourceSpec<string> => ({
  key,
  resolve: async () => published(),
  decode: (text) => (JSON.parse(text) as { id: string }).id,
})

function prepare(spec = specOf('lesson'), ports: Partial<ContentPorts> = {}) {
  const reports: ContentProgress[] = []
  const progress = (report: ContentProgress) => void reports.push(report)
  const prepared = prepareContent(
    spec,
    { ...contentFilePorts, progress, ...ports },
    { signal: new AbortController().signal },
  )
  // A phase can be reported more than once; the set keeps each in the order of its first report.
  return { prepared, reports, phases: () => [...new Set(reports.map(({ phase }) => phase))] }
}

beforeAll(async () => void application.signIn(await application.control.createAccount()))
afterEach(clearContentResources)

it('downloads a package once, and again only when its file was spoilt', async () => {
  const download = prepare()
  expect(await download.prepared).toMatchObject({ value: first!.id, source: 'network' })
  expect(download.phases()).toEqual([
    'checking',
    'downloading',
    'verifying',
    'installing',
    'complete',
  ])
  expect(await contentResourceUsage()).toEqual({
    bytes: descriptor.byteCount,
    reclaimableBytes: descriptor.byteCount,
  })
  expect((await prepare().prepared).source).toBe('installed')

  // The file keeps its length, so the byte count can't give it away and only the digest shows the
  // damage.
  writeFileSync(locationOf(packageFile(descriptor.sha256)), 'x'.repeat(descriptor.byteCount))
  expect((await prepare().prepared).source).toBe('network')
  expect((await prepare().prepared).source).toBe('installed')
})

/**
 * Swapping one digit for another leaves the size as it was, so this case fails on the checksum.
 */
const oneByteChanged = JSON.parse(
  publishedEdition('en').packages.get(descriptor.sha256)!.replace('"revision":1', '"revision":2'),
)

it.each([
  {
    fault: { status: 200, json: oneByteChanged },
    error: { message: 'Content checksum or byte count mismatch.' },
  },
  {
    fault: { body: 'broken' as const },
    error: { message: 'Content checksum or byte count mismatch.' },
  },
  { fault: { status: 206 }, error: { message: 'Content download failed.', status: 206 } },
])('leaves nothing behind after $error.message', async ({ fault, error }) => {
  application.control.plan({ path: PACKAGES, ...fault })
  const { prepared, reports } = prepare()
  await expect(prepared).rejects.toMatchObject(error)
  expect(reports.at(-1)).toMatchObject({ phase: 'failed', error: error.message })
  // The root must be quite empty: no download, no pending file and no finished package.
  expect(files.list(CONTENT_ROOT)).toEqual([])
  expect(await installedContent('lesson')).toBeNull()
})

it('leaves nothing behind when the disk fills up', async () => {
  // Taken before the spy is set, so the replacement can still write for real. It leaves ten
  // characters on disk and then throws, once, the way a full disk would cut off a write.
  const { writeText } = files
  const write = vi.spyOn(files, 'writeText').mockImplementationOnce(async (path, text) => {
    await writeText(path, text.slice(0, 10))
    throw new Error('No space left on device')
  })
  await expect(prepare().prepared).rejects.toThrow('No space left on device')
  write.mockRestore()
  expect(files.list(CONTENT_ROOT)).toEqual([])
  expect(await installedContent('lesson')).toBeNull()
})

it('sends the token to no address but that of the package', async () => {
  // Put straight after a base address that has no closing slash, the `@` would turn everything
  // before it into user information and make `elsewhere.test` the host.
  const { prepared } = prepare(specOf('lesson', () => ({ ...descriptor, url: '@elsewhere.test/' })))
  await expect(prepared).rejects.toThrow('Invalid content download path.')
})

it('installs a packaged copy without asking anybody', async () => {
  // Ten characters but eleven bytes, as `é` takes two in UTF-8. The byte count below holds only if
  // bytes are counted, not characters.
  const text = '{"id":"é"}'
  const sha256 = createHash('sha256').update(text).digest('hex')
  const bundled = {
    descriptor: { sha256, revision: sha256, byteCount: 11, url: '' },
    text: () => text,
  }
  expect(await prepare({ ...specOf('lesson', () => null), bundled }).prepared).toMatchObject({
    value: 'é',
    source: 'bundled',
  })
  // With neither a published descriptor nor a bundled copy there is nothing to install.
  await expect(prepare(specOf('other', () => null)).prepared).rejects.toThrow(
    'Content has not been published.',
  )
})

it('reports no total that can’t be true', async () => {
  const { prepared, reports } = prepare(undefined, {
    async download(_descriptor, _signal, onProgress) {
      // With 5 loaded, totals of 0 and 4 can't be right and are reported as null, while 9 stands.
      for (const total of [0, 4, 9]) onProgress(5, total)
      throw new Error('cut')
    },
  })
  // The failure is expected; only the reports gathered before it matter.
  await prepared.catch(() => {})
  expect(reports.filter(({ loaded }) => loaded === 5).map(({ total }) => total)).toEqual([
    null,
    null,
    9,
  ])
})

it('removes the keys of a prefix, in which no character is a wildcard', async () => {
  // In a LIKE pattern the `_` would match the `x` of the other key. That key has a package of its
  // own, because removing a key also removes the file of its digest, which would otherwise be the
  // same file.
  await prepare(specOf('a_b/1')).prepared
  await prepare(specOf('axb/1', () => second!.descriptor)).prepared
  await removeContentResources('a_b/')
  expect(await installedContent('a_b/1')).toBeNull()
  expect(await installedContent('axb/1')).not.toBeNull()
})

it('shares one download, and looks for a newer package once a minute unless it is forced', async () => {
  let [published, asked, downloads] = [descriptor, 0, 0]
  // Sees the requests as they come, and counts those for packages.
  application.control.plan(({ path }) => void (downloads += Number(path.includes('/packages/'))))
  const resource = createContentResource(
    specOf('lesson', () => ((asked += 1), published)),
    contentFilePorts,
  )
  await Promise.all([resource.prepare(), resource.read.get()])
  // The newer package is published only after the update query holds a result, so the unforced
  // update that follows meets a recent check and still gives the first package.
  await expect
    .poll(() => getDeviceQueryClient().getQueryData(['content-update', 'lesson']))
    .toBeDefined()
  published = second!.descriptor
  expect((await resource.update({ force: false })).value).toBe(first!.id)
  expect({ asked, downloads }).toEqual({ asked: 2, downloads: 1 })

  // Without an argument the update is forced, and finds the second package.
  await resource.update()
  expect((await resource.read.get()).value).toBe(second!.id)
})

it('lets a clear win over a publication that is under way, and refuses a second clear', async () => {
  let clearing: Promise<void> | undefined
  const { prepared } = prepare(undefined, {
    storage: {
      ...contentFilePorts.storage,
      async publish(...args) {
        const publishing = contentFilePorts.storage.publish(...args)
        // Attached at once, so that a rejection during the waiting below doesn't count as
        // unhandled. The promise returned still rejects.
        publishing.catch(() => {})
        // Gives way to pending promises until the file publication is under way, so that the clear
        // strikes in the middle of it.
        while (getDeviceQueryClient().isFetching({ queryKey: ['content-file-publish'] }) === 0)
          await Promise.resolve()
        // A clear raises its flag before its first wait, so the second call is refused although
        // the first has hardly begun.
        clearing = clearContentResources()
        await expect(clearContentResources()).rejects.toThrow('Content storage is being cleared.')
        return publishing
      },
    },
  })
  await expect(prepared).rejects.toThrow()
  // The publication can fail before the clear is done, so its end is awaited before the files are
  // looked at.
  await clearing
  expect(files.list(CONTENT_ROOT)).toEqual([])
  expect(await installedContent('lesson')).toBeNull()
})
