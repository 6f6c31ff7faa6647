/*
 * Binds the ports for preparing packages to the device's files, hashing and storage, and to an
 * authenticated download. A download passes through a temporary file and ends early when the
 * caller's signal fires or its own deadline runs out; which of them fired decides the error.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { contentPackagePath } from '@/course/model/contentDescriptor'
import { getAccessToken } from '@/lib/http/accessTokens'
import { RequestTimeoutError, requireNetwork } from '@/lib/errors/requestErrors'
import { REQUEST_TIMEOUT_MS } from '@/lib/http/httpFetch'
import { observeRequest } from '@/lib/telemetry/requestObservation'
import { utf8Length } from '@/lib/utf8Length'
import { crypto } from '@/platform/crypto'
import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'
import { CONTENT_ROOT } from './contentFiles'
import type { ContentPorts } from './ContentResourceSpec'
import { installedContent, publishContent, refuseWhileClearing } from './contentStorage'
import { PREPARATION_CANCELLED } from './prepareContent'

const downloadContent: ContentPorts['download'] = async (
  { sha256, url: path },
  signal,
  onProgress,
) => {
  // Both refusals come before a token is asked for or a file is begun.
  refuseWhileClearing()
  requireNetwork()
  // The token goes to this address, so the descriptor has no say in it.
  if (path !== contentPackagePath(sha256)) throw new Error('Invalid content download path.')
  const token = await getAccessToken({ signal })
  if (!token) throw new Error('Authentication required.')

  const url = appEnvironment.mediaWorkerBaseUrl + path
  // The random name keeps two downloads of one digest apart. Lying under the content root, a
  // leftover is still counted and cleared by the storage.
  const file: FilePath = `${CONTENT_ROOT}/${crypto.randomUuid()}.download`
  const deadline = new AbortController()
  const timer = setTimeout(() => deadline.abort(), REQUEST_TIMEOUT_MS.long)
  const route = contentPackagePath('{digest}')
  const observation = observeRequest({ kind: 'file', url, route, method: 'GET' }, 'body')
  try {
    const { status } = await files
      .download(url, file, {
        headers: { Authorization: `Bearer ${token}` },
        signal: AbortSignal.any([signal, deadline.signal]),
        onProgress,
      })
      .catch((error: unknown) => {
        // The deadline is looked at first, so when both signals have fired the error is a timeout.
        if (deadline.signal.aborted) throw new RequestTimeoutError(REQUEST_TIMEOUT_MS.long)
        throw signal.aborted ? new Error(PREPARATION_CANCELLED) : error
      })
    observation.phase('body', { status })
    // Other successes fail too: a 206, for one, brings only a part of the content.
    if (status !== 200) throw Object.assign(new Error('Content download failed.'), { status })
    observation.phase('consume')
    const text = await files.readText(file)
    observation.complete()
    return text
  } catch (error) {
    observation.fail(error, { timedOut: deadline.signal.aborted, cancelled: signal.aborted })
    throw error
  } finally {
    // Runs after success as well: the text is in memory by then, and the file has served its
    // purpose.
    clearTimeout(timer)
    files.remove(file)
  }
}

/** Packages come from the media worker, and are kept in the device's files and database. */
export const contentFilePorts: ContentPorts = {
  hash: (text) => crypto.sha256(text),
  byteLength: utf8Length,
  storage: { current: installedContent, publish: publishContent },
  download: downloadContent,
}
