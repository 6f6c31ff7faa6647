/*
 * Turns a content spec into a checked, decoded package. A plain call takes the first source there
 * is, in the order installed copy, bundled copy, network; a refresh also asks what is published
 * and downloads it when the revision differs. Text from any of them goes through the same
 * verification, and bundled or downloaded text is stored only after it passes. Cancellation is
 * checked between asynchronous steps, and phases are reported as the work moves on.
 */
import { isContentDescriptor, type ContentDescriptor } from '@/course/model/contentDescriptor'
import { abortError } from '@/lib/errors/abortError'
import { errorText } from '@/lib/errors/errorText'
import type { ContentPhase } from '@/lib/query/contentProgress'
import { contentProgress, type ProgressDetails } from './contentProgress'
import type {
  ContentPackage,
  ContentPorts,
  ContentResourceSpec,
  PreparedContent,
} from './ContentResourceSpec'

export const PREPARATION_CANCELLED = 'Content preparation cancelled.'

type Options<Value> = {
  signal: AbortSignal
  /** Asks what is published even when there is a copy. */
  refresh?: boolean
  /** Spares a refresh reading the copy again. */
  previous?: PreparedContent<Value>
}

type Preparation<Value> = {
  spec: ContentResourceSpec<Value>
  ports: ContentPorts
  signal: AbortSignal
  assertWanted(): void
  report(phase: ContentPhase, details?: ProgressDetails): void
}

/** The package, from the device if it is there. Nothing that fails a check is ever stored. */
export async function prepareContent<Value>(
  spec: ContentResourceSpec<Value>,
  ports: ContentPorts,
  options: Options<Value>,
): Promise<PreparedContent<Value>> {
  const { signal } = options
  const preparation: Preparation<Value> = {
    spec,
    ports,
    signal,
    assertWanted() {
      if (signal.aborted) throw abortError(PREPARATION_CANCELLED)
    },
    report: (phase, details) => ports.progress?.(contentProgress(spec.key, phase, details)),
  }
  try {
    // The await keeps a rejection inside this try; without it 'failed' would not be reported. A
    // cancelled run reports 'failed' too.
    return await prepare(preparation, options)
  } catch (error) {
    preparation.report('failed', { error: errorText(error) })
    throw error
  }
}

async function prepare<Value>(
  preparation: Preparation<Value>,
  { refresh = false, previous }: Options<Value>,
): Promise<PreparedContent<Value>> {
  const { spec, signal, assertWanted, report } = preparation
  // A kept copy counts as 'installed' wherever it first came from, so a package downloaded earlier
  // as 'network' changes its source here.
  const keep = (copy: PreparedContent<Value>): PreparedContent<Value> => {
    report('complete')
    return Object.freeze({ ...copy, source: 'installed' })
  }
  assertWanted()
  report('checking')
  let copy = (refresh ? previous : undefined) ?? (await readInstalled(preparation))
  if (copy && !refresh) return keep(copy)
  // The bundled text is loaded only when no usable copy exists. On a refresh the work goes on, so
  // 'complete' from this install can be followed by 'checking'.
  if (!copy && spec.bundled) {
    const { descriptor } = spec.bundled
    copy = await install(preparation, { descriptor, text: await spec.bundled.text() }, 'bundled')
    if (!refresh) return copy
  }

  report('checking')
  const published = await spec.resolve(signal)
  assertWanted()
  // Revisions are compared for equality, not order. With a copy at 'a', a published 'a' or nothing
  // published keeps it, and 'b' is downloaded.
  if (copy && (!published || published.revision === copy.descriptor.revision)) return keep(copy)
  if (!published) throw new Error('Content has not been published.')
  const text = await download(preparation, published)
  assertWanted()
  return install(preparation, { descriptor: published, text }, 'network')
}

/** A copy that was spoilt on the disk is as good as none. */
async function readInstalled<Value>(preparation: Preparation<Value>) {
  const stored = await preparation.ports.storage.current(preparation.spec.key)
  if (!stored) return undefined
  try {
    return await verify(preparation, stored, 'installed')
  } catch {
    // A cancelled verification also lands here and has to be thrown on, or it would pass for a
    // spoilt copy.
    preparation.assertWanted()
    return undefined
  }
}

async function download<Value>(
  { ports, signal, report }: Preparation<Value>,
  descriptor: ContentDescriptor,
): Promise<string> {
  assertDescriptor(descriptor)
  report('downloading')
  let running = true
  try {
    return await ports.download(descriptor, signal, (written, expected) => {
      // Counts that can't be right become null: 300 written of 200 expected gives loaded 300 and
      // total null, and 0 of 0 gives loaded 0 and total null.
      const loaded = Number.isSafeInteger(written) && written >= 0 ? written : null
      const fits = Number.isSafeInteger(expected) && expected! >= Math.max(1, loaded ?? 0)
      if (running) report('downloading', { loaded, total: fits ? expected : null })
    })
  } finally {
    // A progress callback that comes late would otherwise set the phase back to 'downloading'
    // after verification began.
    running = false
  }
}

async function install<Value>(
  preparation: Preparation<Value>,
  content: ContentPackage,
  source: PreparedContent<Value>['source'],
): Promise<PreparedContent<Value>> {
  const { spec, ports, assertWanted, report } = preparation
  // Decoding is part of verify, so text that matches its hash but can't be decoded is not stored
  // either.
  const prepared = await verify(preparation, content, source)
  assertWanted()
  report('installing')
  await ports.storage.publish(spec.key, content, assertWanted)
  report('complete')
  return prepared
}

async function verify<Value>(
  { spec, ports, assertWanted, report }: Preparation<Value>,
  { descriptor, text }: ContentPackage,
  source: PreparedContent<Value>['source'],
): Promise<PreparedContent<Value>> {
  assertDescriptor(descriptor)
  report('verifying')
  if (
    ports.byteLength(text) !== descriptor.byteCount ||
    (await ports.hash(text)) !== descriptor.sha256
  ) {
    throw new Error('Content checksum or byte count mismatch.')
  }
  assertWanted()
  return Object.freeze({
    resource: spec.key,
    descriptor,
    value: spec.decode(text, descriptor),
    source,
  })
}

function assertDescriptor(descriptor: unknown): void {
  if (!isContentDescriptor(descriptor)) throw new Error('Invalid content version descriptor.')
}
