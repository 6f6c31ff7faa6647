import type { SpeechRequest } from '../../../src/media/speech/speechRequest.ts'
import type { Sessions } from '../../auth/sessions.ts'
import { spokenLines } from '../../content/course/buildCourse.ts'
import { loadContent } from '../../content/loadContent.ts'
import {
  type Answer,
  type Call,
  canonicalJson,
  conditionalJson,
  isRecord,
  readRecord,
  sha256,
} from '../../http/call.ts'
import { invalid, notFound } from '../../http/errors.ts'
import { route } from '../../http/router.ts'
import type { AppSettings } from '../appSettings.ts'
import { publishedLesson } from '../course/publishedCourse.ts'
import { readId } from '../ids.ts'
import type { Learning } from '../learning/learning.ts'
import { readList } from '../requests.ts'
import {
  delivered,
  findRecording,
  pronunciationIndex,
  shardIndex,
  wordbookIndex,
  wordIndex,
} from './recordings.ts'

const MOST_PREPARED = 50

type Services = { sessions: Sessions; learning: Learning; settings: AppSettings }

/** Recordings and their indexes, for everyone; and for learners, the recording of any text. */
export function speechRoutes({ sessions, learning, settings }: Services) {
  return [
    route('GET', '/v1/tts/kana', (call) => {
      const { kana: recordings } = loadContent()
      const releaseId = sha256(canonicalJson(recordings))
      return conditionalJson(call, { schemaVersion: 1, releaseId, recordings })
    }),
    route('GET', '/v1/tts/kana/:digest', (call) => soundFile(call, 'audio/wav')),
    route('GET', '/v1/tts/:digest', (call) => soundFile(call, 'audio/mpeg')),

    route('GET', '/v1/tts/catalog/:shard', (call) =>
      conditionalJson(call, shardIndex(readShard(call, 2))),
    ),
    route('GET', '/v1/tts/catalog/wordbook/:book', (call) => {
      const book = loadContent().books.find(({ id }) => id === call.params.book)
      if (!book) throw notFound('No such wordbook.')
      return conditionalJson(call, wordbookIndex(book.wordIds))
    }),
    route('GET', '/v1/tts/catalog/course/:lesson', (call) =>
      conditionalJson(call, pronunciationIndex(spokenLines(publishedLesson(call.params.lesson)))),
    ),
    route('GET', '/v1/tts/words/:shard', (call) => ({
      json: { words: wordIndex(readShard(call, 3)) },
    })),

    route('GET', '/v1/learning-spaces/:space/personal-wordbooks/:book/pronunciations', (call) => {
      const space = learning.spaces.of(call)
      const id = readId('wbk_', call.params.book)
      const book = learning.books.list(space, space.language).find((each) => each.id === id)
      if (!book?.personal) throw notFound('No such wordbook.')
      return conditionalJson(call, { recordings: wordbookIndex(book.wordIds()) })
    }),

    route('POST', '/v1/pronunciations/resolve', async (call) => {
      sessions.signedIn(call)
      const found = findRecording(readItem(await readRecord(call)))
      const answer = found
        ? { status: 'ready', recording: delivered(found) }
        : { status: 'unavailable' }
      return { json: { ...answer, voiceVersion: settings.pronunciationVersion } }
    }),
    route('POST', '/v1/pronunciations/prepare', async (call) => {
      sessions.signedIn(call)
      const items = readList('items', (await readRecord(call)).items, MOST_PREPARED).map(readItem)
      const recordings = pronunciationIndex(items)
      return { json: { recordings, voiceVersion: settings.pronunciationVersion } }
    }),
  ]
}

/** These need no login, so they give out nothing but sounds. */
function soundFile({ params }: Call, type: string): Answer {
  const file = loadContent().files.get(params.digest!)
  if (file?.type !== type) throw notFound()
  return { file: { path: file.path, type, etag: `"${file.digest}"`, immutable: true } }
}

function readShard({ params: { shard = '' } }: Call, digits: number): string {
  if (shard.length !== digits || !/^[\da-f]+$/.test(shard)) throw notFound()
  return shard
}

function readItem(item: unknown): SpeechRequest {
  const { text, reading = '', language = '' } = isRecord(item) ? item : {}
  if (typeof text === 'string' && typeof reading === 'string' && typeof language === 'string') {
    return { text, reading, language }
  }
  throw invalid('An item has a "text", and may have a "reading" and a "language".')
}
