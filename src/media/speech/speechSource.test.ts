/*
 * Runs the speech sources against the local application, with real files and a plan of faults for
 * chosen paths. The tests follow a request from the indexes or an on-demand recording to the file
 * that is played, and count the server's requests to show what was shared or cached. A new session
 * query client stands for a restart: the indexes in memory are gone, while files and the module's
 * own state stay.
 */
import { readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { createSessionQueryClient } from '@/lib/query/accountSession'
import { files } from '@/platform/files'
import type { FilePath } from '@/platform/files/contract'
import { locationOf, removeAllFiles, simulateFreeBytes } from '@/platform/files/index.node'
import { publicId } from '../../../local-services/api/ids.ts'
import { setUpApplication } from '../../../local-services/application.ts'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { bundledKana, bundledKanaUri, prepareKana } from './kanaAudio'
import {
  cachedLazyPronunciation,
  prepareLazyPronunciations,
  resolveLazyPronunciation,
  syncPronunciationVoiceVersion,
} from './lazyPronunciations'
import { openLazyPronunciationStore } from './lazyPronunciationStore'
import { cachedPronunciation, fetchPronunciation } from './pronunciationIndexes'
import {
  clearSpeechCache,
  directory,
  pinnedDirectory,
  retainSpeech,
  speechCacheUsage,
} from './speechCache'
import { pronunciationKey, pronunciationShard } from './speechKeys'
import { SPEECH_UNAVAILABLE, speechAsset, speechSource } from './speechSource'
import { cachedRemoteAsset, remoteAsset } from './speechWordIndex'

const application = setUpApplication()
const { words, clips, books, kana } = loadContent()
const MIB = 1024 * 1024

// What has failed is left alone for a while by the whole process, so each test has its own line,
// and no two of them share an index.
const lineOfShard = new Map(
  clips.map(({ recording }) => [pronunciationShard(pronunciationKey(recording)), recording]),
)
/**
 * The map keeps one line for each shard, and each call takes one off the end, so no line is used
 * twice.
 */
const unusedLines = [...lineOfShard.values()]
const nextLine = () => {
  const { text, reading, digest, bytes } = unusedLines.pop()!
  return { request: { text, reading }, recording: { digest, bytes } }
}
const namesIn = (path: FilePath) => files.list(path).map(({ name }) => name)
/**
 * What signIn returns is run when the test finishes, so that the account doesn't stay signed in
 * for the next one.
 */
const signIn = async () =>
  onTestFinished(application.signIn(await application.control.createAccount()))
/**
 * Without fake timers this moves only the date. Timeouts and requests go on in real time.
 */
const later = (ms: number) => vi.setSystemTime(Date.now() + ms)

let asked: string[]
// The files have to go as well as the client, because a new client would fill itself from the
// index files of the test before.
beforeEach(() => {
  removeAllFiles()
  createSessionQueryClient()
  asked = []
  // This plan only notes the path of each request and changes no answer.
  application.control.plan(({ path }) => void asked.push(path))
})
afterEach(() => {
  // The shifted date and the simulated disk would otherwise reach into the next test.
  vi.useRealTimers()
  simulateFreeBytes()
})

describe('a download', () => {
  it('is made once for all who ask, and after a restart nothing is asked at all', async () => {
    const { request, recording } = nextLine()
    const [uri] = await Promise.all([speechSource(request), speechSource(request)])
    expect(readFileSync(new URL(uri))).toHaveLength(recording.bytes)
    // One request is for the index and one for the audio, though two callers asked.
    expect(asked).toHaveLength(2)

    // The index file is less than a minute old and its time of writing counts as the time of the
    // fetch, so the new client takes it as fresh.
    createSessionQueryClient()
    expect(await speechSource(request)).toBe(uri)
    expect(asked).toHaveLength(2)
  })

  it.each([
    { why: 'other bytes of the same length', message: 'Speech integrity mismatch' },
    { why: 'a body cut in the middle', fault: { body: 'broken' as const } },
    { why: 'an error page', fault: { status: 500 }, message: 'status 500' },
    { why: 'a full disk', freeBytes: 128 * MIB - 1, message: 'Insufficient storage for speech' },
  ])('fails for $why, and leaves nothing behind', async ({ fault, freeBytes, message }) => {
    const { request, recording } = nextLine()
    // The string is sent as JSON and gains two quotation marks, so the body has exactly the
    // expected length and only the digest can give it away.
    const forged = { status: 200, json: 'x'.repeat(recording.bytes - 2) }
    application.control.plan({ path: '/v1/tts/*', ...(fault ?? forged) })
    simulateFreeBytes(freeBytes)
    // The recording is passed in, so no index is needed and the fault meets the audio download
    // itself.
    await expect(speechSource(request, recording)).rejects.toThrow(message)
    // An empty directory also means that the partial file is gone.
    expect(namesIn(directory())).toEqual([])
  })

  it('of a lesson moves a cached file to where clearing spares it, even on a full disk', async () => {
    const { request, recording } = nextLine()
    await speechSource(request, recording)
    // With no space left a download would be refused, so the lesson can only succeed by moving the
    // cached file.
    simulateFreeBytes(0)
    const inLesson = () => speechSource({ ...request, courseLessonId: 'one' }, recording)
    // The two lesson requests share one move. The third doesn't persist, but it must wait for that
    // move too, or it could return an address that is about to vanish.
    const uris = await Promise.all([inLesson(), inLesson(), speechSource(request, recording)])
    for (const uri of uris) expect(readFileSync(new URL(uri))).toHaveLength(recording.bytes)
    // A pinned file counts as used space but not as space that clearing would free.
    expect(speechCacheUsage()).toEqual({ bytes: recording.bytes, reclaimableBytes: 0 })
    clearSpeechCache()
    expect(namesIn(pinnedDirectory())).toEqual([`${recording.digest}.mp3`])
  })

  it('trims the oldest files that nobody retains, until the rest is within the budget', async () => {
    // Each file gets 18 MiB, and their times rise in this order. The text file is neither counted
    // nor deleted, so 72 MiB count besides the new recording. The oldest, a.mp3, is retained, so
    // the course index goes first, and the 54 MiB that remain fit the budget.
    const old = ['a.mp3', 'pronunciation-course-Kana:row.a.json', 'c.mp3', 'd.mp3', 'other.txt']
    old.forEach((name, index) => {
      files.writeTextSync(`${directory()}/${name}`, '')
      const location = locationOf(`${directory()}/${name}`)
      writeFileSync(location, Buffer.alloc(18 * MIB))
      utimesSync(location, index + 1, index + 1)
    })
    onTestFinished(retainSpeech({ digest: 'a', bytes: 1 }))
    const { request, recording } = nextLine()
    await speechSource(request, recording)
    // The download doesn't wait for the trimming, so the result has to be polled.
    await expect
      .poll(() => namesIn(directory()).sort())
      .toEqual([`${recording.digest}.mp3`, 'a.mp3', 'c.mp3', 'd.mp3', 'other.txt'].sort())
  })
})

describe('the indexes', () => {
  it('give a standard request nothing that is not approved', async () => {
    const { request, recording } = nextLine()
    const json = { [pronunciationKey(request)]: { ...recording, voice: 'v', approved: false } }
    application.control.plan({ path: '/v1/tts/catalog/*', status: 200, json })
    await expect(speechSource({ ...request, standard: true })).rejects.toThrow(SPEECH_UNAVAILABLE)
    // The refused request has still stored the index, so the same entry now answers at once for a
    // request that isn't standard.
    expect(speechAsset(request)).toMatchObject(recording)
  })

  it('keep serving one that has vanished, and leave it alone for a minute', async () => {
    const { request, recording } = nextLine()
    await fetchPronunciation(request)
    // One second more than an index stays fresh, so the next fetch has to ask the server.
    later(61_000)
    application.control.plan({ path: '/v1/tts/catalog/*', status: 404 })
    expect(await fetchPronunciation(request)).toMatchObject(recording)
    expect(await fetchPronunciation(request)).toMatchObject(recording)
    // The first fetch and the 404 make two. The call after the 404 falls within the minute of rest
    // and gets the saved index without a request.
    expect(asked).toHaveLength(2)
    later(61_000)
    expect(await fetchPronunciation(request)).toMatchObject(recording)
    expect(asked).toHaveLength(3)
  })

  it('are asked for again after a request that signing in has cancelled', async () => {
    const { request, recording } = nextLine()
    const answer = Promise.withResolvers<void>()
    application.control.plan({ path: '/v1/tts/catalog/*', after: answer.promise })
    const cancelled = fetchPronunciation(request)
    // The request has to be under way before the client is replaced, or there would be nothing to
    // cancel.
    await expect.poll(() => asked).toHaveLength(1)
    createSessionQueryClient()
    answer.resolve()
    expect(await cancelled).toBeUndefined()
    // A cancelled request sets no minute of rest. If it did, this call would return undefined
    // without asking.
    expect(await fetchPronunciation(request)).toMatchObject(recording)
  })

  it('of a book make its shard unnecessary', async () => {
    const book = books.find(({ wordIds }) => wordIds.length > 0)!
    const { text, reading, digest } = words.find(({ id }) => id === book.wordIds[0])!.recording
    // The first id doesn't have the form of a wordbook id, so it is dropped without a request and
    // the real book still answers.
    const found = await fetchPronunciation({ text, reading, wordbookIds: ['no uuid', book.id] })
    expect(found).toMatchObject({ digest })
    expect(asked).toEqual([`/v1/tts/catalog/wordbook/${book.id}`])
  })

  it("of a learner's own book answer from the device when the server doesn't", async () => {
    const account = await application.control.createAccount()
    onTestFinished(application.signIn(account))
    const { rows } = application.control
    const scope = rows.list(account.accountId, 'learning_spaces')[0]!.id
    const [id, word] = [crypto.randomUUID(), words[1]!]
    rows.put(account.accountId, 'personal_wordbooks', { id, space_id: scope })
    const member = { id, wordbook_id: id, identity_id: word.id }
    rows.put(account.accountId, 'personal_wordbook_members', member)
    const request = {
      text: word.word,
      reading: word.reading,
      personalWordbooks: { scope, ids: [id] },
    }
    // This fetch fills the index on the device that has to answer below.
    await fetchPronunciation(request)

    createSessionQueryClient()
    // The saved index must be stale, or it would answer without trying the server and the failure
    // would go untested.
    later(61_000)
    application.control.plan({ path: '*', status: 500, times: 9 })
    expect(await fetchPronunciation(request)).toMatchObject({ digest: word.recording.digest })
  })

  it('of words serve an identity only under its own text, and end the search when they fail', async () => {
    // The other word's id starts with a different character, so that its lookup isn't answered by
    // the index loaded for the first word.
    const [word, other] = [words[2]!, words.find(({ id }) => id[0] !== words[2]!.id[0])!]
    const request = {
      text: word.word,
      reading: word.reading,
      identityId: publicId('idn_', word.id),
    }
    expect(await remoteAsset(request)).toMatchObject({ digest: word.recording.digest })
    // The index of this identity is loaded by now, so only the different text can be the reason
    // for finding nothing.
    expect(cachedRemoteAsset({ ...request, text: '別' })).toBeUndefined()

    application.control.plan({ path: '/v1/tts/words/*', status: 500 })
    const unknown = { text: '未収録', identityId: publicId('idn_', other.id) }
    // A failed word index rejects the request instead of passing it on to the pronunciation
    // indexes.
    await expect(speechSource(unknown)).rejects.toThrow('Speech index unavailable')
  })
})

describe('recordings on demand', () => {
  it('go before an index for a learner who is signed in, and alone for a sentence', async () => {
    await signIn()
    const { request } = nextLine()
    await fetchPronunciation(request)
    expect(cachedPronunciation(request)).toBeDefined()
    // The index has a recording, as the line above shows, but for a learner who is signed in it
    // may not answer before the server was asked for one on demand.
    expect(() => speechAsset(request)).toThrow(SPEECH_UNAVAILABLE)
    application.control.plan({ path: '/v1/pronunciations/resolve', status: 500 })
    // With lazyOnly the failure is final. The same request without it falls back to the index.
    await expect(speechSource({ ...request, lazyOnly: true })).rejects.toThrow(SPEECH_UNAVAILABLE)
    await expect(speechSource(request)).resolves.toContain('.mp3')
  })

  it('are not waited for long when another one is on the device', async () => {
    const { request, recording } = nextLine()
    // This runs before signing in, so the recording from the index is on the device when the
    // on-demand request hangs.
    const uri = await speechSource(request)
    await signIn()
    const never = Promise.withResolvers<void>()
    application.control.plan({ path: '/v1/pronunciations/resolve', after: never.promise })
    expect(await speechSource(request)).toBe(uri)
    expect(uri).toContain(recording.digest)
    // Lets the server finish the request that it was still holding.
    never.resolve()
  })

  it('are not asked for again soon after a failure, unless the learner asks', async () => {
    await signIn()
    const { request, recording } = nextLine()
    // Two pending answers are planned. The first call uses one up and the second call asks
    // nothing, which leaves one for the learner's own attempt.
    const pending = { status: 200, json: { status: 'pending' }, times: 2 }
    application.control.plan({ path: '/v1/pronunciations/resolve', ...pending })
    expect(await resolveLazyPronunciation(request)).toBeUndefined()
    expect(await resolveLazyPronunciation(request)).toBeUndefined()
    expect(asked).toHaveLength(1)
    const asLearner = () => resolveLazyPronunciation({ ...request, bypassBackoff: true })
    expect(await Promise.all([asLearner(), asLearner()])).toMatchObject([recording, recording])
    // The two calls together add two requests: one meets the remaining pending answer, the next
    // brings the recording to both.
    expect(asked).toHaveLength(3)
  })

  it('are prepared 50 at a time, kept in a file, and forgotten with their voice', async () => {
    await signIn()
    const requests = words.slice(10, 70).map(({ word, reading }) => ({ text: word, reading }))
    // The first word is given twice among 61 entries. The first 50 different words end up cached,
    // so the duplicate takes no place in the batch.
    await prepareLazyPronunciations([requests[0]!, ...requests])
    expect(requests.filter(cachedLazyPronunciation)).toEqual(requests.slice(0, 50))
    // Opens the store anew, so that the answer comes from the file and not from memory.
    const afterRestart = () => openLazyPronunciationStore().get(pronunciationKey(requests[0]!))
    expect(afterRestart()).toBeDefined()

    // A version that isn't well formed is refused. The next one is accepted and drops the
    // recordings of the former voice.
    expect(syncPronunciationVoiceVersion('no version')).toBe(false)
    expect(syncPronunciationVoiceVersion('other:2')).toBe(true)
    expect(afterRestart()).toBeUndefined()
  })
})

describe('a kana', () => {
  const manifestWith = (recordings: object) => ({
    schemaVersion: 1,
    releaseId: 'a'.repeat(64),
    recordings,
  })
  // The manifest is fetched behind the answer, so its file appears some time after prepareKana has
  // returned.
  const manifestSaved = () => expect.poll(() => namesIn(directory())).toContain('kana-index.json')

  it('sounds from the package while the server has the same recordings', async () => {
    expect(bundledKana).toHaveLength(104)
    expect(prepareKana('あ')).toEqual({ uri: bundledKanaUri('あ') })
    await manifestSaved()
    expect(prepareKana('あ')).toEqual({ uri: bundledKanaUri('あ') })
    // The katakana has no recording of its own and isn't mapped to the hiragana.
    expect(() => prepareKana('ア')).toThrow('No recorded kana audio: ア')
  })

  it('sounds anew once a newer manifest is known, and as packaged when that fails', async () => {
    // あ gets the recording of い, which the server can deliver. う gets a made-up digest, so its
    // download fails and the packaged sound has to step in.
    const json = manifestWith({ ...kana, あ: kana['い'], う: { digest: 'b'.repeat(64), bytes: 9 } })
    application.control.plan({ path: '/v1/tts/kana', status: 200, json })
    // The newer manifest isn't known yet at this first call, so the packaged sound plays.
    expect(prepareKana('あ').uri).toBe(bundledKanaUri('あ'))
    await manifestSaved()
    // The new client has to take the manifest from the file saved just before.
    createSessionQueryClient()
    expect(await prepareKana('あ').uri).toContain(`${kana['い']!.digest}.wav`)
    expect(await prepareKana('う').uri).toBe(bundledKanaUri('う'))
  })

  it('takes no manifest that lacks one', async () => {
    // JSON leaves out a property that is undefined, so う is missing from the manifest. That
    // rejects all of it, including the valid change to あ.
    const json = manifestWith({ ...kana, あ: kana['い'], う: undefined })
    application.control.plan({ path: '/v1/tts/kana', status: 200, json })
    const client = createSessionQueryClient()
    prepareKana('あ')
    await expect.poll(() => client.isFetching()).toBe(0)
    expect(prepareKana('あ').uri).toBe(bundledKanaUri('あ'))
    // The second call starts no new fetch, so a refused manifest isn't asked for again at once.
    expect(client.isFetching()).toBe(0)
  })
})
