import { expect, it } from 'vitest'
import { loadContent } from '../../content/loadContent.ts'
import { setUpLocalServices } from '../../testServices.ts'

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
