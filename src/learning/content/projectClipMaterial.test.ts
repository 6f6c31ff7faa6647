import { expect, it } from 'vitest'
import { projectClipMaterial, projectClipProjection } from './projectClipMaterial'

const CLIP = 'aaaaaaaa-0000-4000-8000-000000000001'
const CAT = 'bbbbbbbb-0000-4000-8000-000000000002'
const PUBLIC_CAT = 'idn_bbbbbbbb000040008000000000000002'
const DIGEST = 'ab'.repeat(32)
const titles = { en: 'Cat', 'zh-CN': '猫', 'zh-Hant': '貓' }

const cat = { tokenId: ' t1 ', surface: '猫', startUtf16: 0, endUtf16: 1, identityId: CAT }
const stored = (fields: object = {}, tokens: unknown[] = [cat]) => ({
  transcript: { targetText: '猫だ🐈', tokens },
  ...fields,
})
const project = (material: unknown, target = PUBLIC_CAT) =>
  projectClipMaterial(CLIP.toUpperCase(), material, target, new Set([CLIP]))

it('marks the word that the clip is shown for, and names everything by its public id', () => {
  expect(project(stored({ identityIds: ['nonsense'] }))).toMatchObject({
    clipId: 'clp_aaaaaaaa000040008000000000000001',
    transcript: { tokens: [{ tokenId: 't1', identityId: PUBLIC_CAT, isTarget: true }] },
    identityIds: [PUBLIC_CAT],
    originalTextLength: 3,
    contentProjectionDigest: '',
    isClipSaved: true,
  })
  expect(project(stored(), '')?.transcript.tokens[0]?.isTarget).toBe(false)
})

it.each<[string, unknown, unknown]>([
  ['playbackStartMs', 0, 0],
  ['playbackStartMs', -1, undefined],
  ['playbackEndMs', 0, undefined],
  ['playbackEndMs', '1500.9', 1500],
  ['mediaDigest', ` ${DIGEST.toUpperCase()} `, DIGEST],
  ['mediaDigest', DIGEST.slice(1), undefined],
  ['identityIds', [CAT, PUBLIC_CAT], [PUBLIC_CAT]],
  ['poster', { digest: DIGEST, byteCount: 9, width: 9, height: 0 }, undefined],
  ['source', { titles, season: 2 }, { titles }],
  ['source', { titles, season: 2, episode: 3 }, { titles, season: 2, episode: 3 }],
  ['source', { titles: { ...titles, en: '' } }, undefined],
])('reads the %s %j as %j', (field, value, expected) => {
  expect(Reflect.get(project(stored({ [field]: value }))!, field)).toEqual(expected)
})

it.each([
  { why: 'stands for no word', token: { ...cat, identityId: 'clp_1' }, learn: false, show: true },
  { why: 'has no length', token: { ...cat, endUtf16: 0 }, learn: false, show: true },
  { why: 'has no id', token: { ...cat, tokenId: ' ' }, learn: false, show: false },
  { why: 'has no place', token: { ...cat, startUtf16: 'first' }, learn: false, show: false },
  { why: 'is none', token: null, learn: false, show: false },
  {
    why: 'lies between two units',
    token: { ...cat, startUtf16: 1.2, endUtf16: 1.5 },
    learn: true,
    show: true,
  },
])('of a token that $why, to learn: $learn, to show: $show', ({ token, learn, show }) => {
  expect(project(stored({}, [token])) !== null).toBe(learn)
  expect(projectClipProjection(CLIP, stored({}, [token]))?.transcript.tokens).toHaveLength(+show)
})

it.each([null, [], { transcript: { targetText: '', tokens: [cat] } }])(
  'makes nothing of %j',
  (bad) => {
    expect([project(bad), projectClipProjection(CLIP, bad)]).toEqual([null, null])
  },
)
