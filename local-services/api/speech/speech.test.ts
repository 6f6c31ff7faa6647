import { expect, it } from 'vitest'
import type { SpeechRequest } from '@/media/speech/speechRequest'
import { extractSentenceSpeechPlan } from '@/playback/sequence/sentenceSpeechPlan'
import { japaneseSubtitleChunks } from '@/playback/subtitles/japaneseSubtitleChunks'
import { subtitleSelectionOpensCard } from '@/playback/subtitles/subtitleSelection'
import { clipMaterial } from '../../content/clipMaterial.ts'
import { loadContent } from '../../content/loadContent.ts'
import { setUpLocalServices } from '../../testServices.ts'
import { findRecording } from './recordings.ts'

const server = setUpLocalServices()

it.each([
  { item: { text: '猫', reading: 'ねこ' }, status: 'ready', why: 'it was recorded' },
  { item: { text: ' 猫', reading: 'ネ、コ' }, status: 'ready', why: 'only the spelling differs' },
  { item: { text: '猫' }, status: 'ready', why: 'any reading will do' },
  { item: { text: '猫', reading: 'びょう' }, status: 'unavailable', why: 'it is read otherwise' },
  { item: { text: '猫', language: 'en-US' }, status: 'unavailable', why: 'it is not Japanese' },
])('is $status for a text when $why', async ({ item, status }) => {
  const { control } = server.services
  const token = control.accessToken(await control.createAccount())
  const answer = await server.ask('/v1/pronunciations/resolve', { token, json: item })
  expect(answer.json.status).toBe(status)
})

it('gives those who are not signed in the recordings, and nothing else', async () => {
  const { recording, media } = loadContent().clips[0]!
  const statusOf = async (path: string, json?: object) => (await server.call(path, { json })).status
  expect(await statusOf(`/v1/tts/${recording.digest}`)).toBe(200)
  expect(await statusOf(`/v1/tts/${media.digest}`)).toBe(404)
  expect(await statusOf('/v1/pronunciations/prepare', { items: [] })).toBe(401)
})

it('has a recording of every line and of every word in it, as the application asks for them', () => {
  const asked = loadContent().clips.flatMap((clip): SpeechRequest[] => {
    const transcript = { ...clipMaterial(clip, 'en').transcript, tokens: [] }
    const words = japaneseSubtitleChunks(transcript)!
      .flatMap((chunk) => chunk.words.map(({ tokens }) => tokens[0]!.selection))
      .filter(subtitleSelectionOpensCard)
      .map(({ literal, explanation, reading }) => ({
        text: literal,
        reading: explanation?.reading ?? reading,
      }))
    const { text, reading } = extractSentenceSpeechPlan(transcript, transcript)
    return [{ text, reading }, ...words]
  })
  expect(asked.filter((request) => !findRecording(request))).toEqual([])
})
