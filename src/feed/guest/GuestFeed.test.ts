// @vitest-environment jsdom
import { QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import { createElement, type ReactNode } from 'react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { GuestCredential } from '@/account/guestCredential'
import { createSessionQueryClient, getSessionQueryClient } from '@/lib/query/accountSession'
import { initialAnswers, onboardingRecord } from '@/lib/settings/onboardingRecord'
import { clipPreparation } from '@/platform/clip-preparation'
import { GuestFeed } from './GuestFeed'
import { rowOf } from './guestFeedState'
import { guestMediaSource } from './guestMedia'
import { readHorizontal, readVertical } from './guestReads'
import type { GuestStore } from './guestStore'
import { useGuestFeed } from './useGuestFeed'

// The answers are made here, since most of them are ones that no sound server gives.

type Body = { targetId?: string; after?: string }
const DIGEST = 'd'.repeat(64)
const signal = new AbortController().signal

let words: string[]
let requests: Body[]
let answers: Record<string, () => unknown>
let credential: GuestCredential
let grantLifeMs: number

const store: GuestStore = {
  restore: async () => credential,
  save: async (next) => void (credential = next),
}

const clip = (clipId: string) => ({
  clipId,
  mediaDigest: DIGEST,
  playbackStartMs: 0,
  playbackEndMs: 900,
  transcript: { targetText: '', tokens: [{ identityId: clipId[0] }, { identityId: 'other' }] },
  playback: {
    ticket: 't',
    expiresAt: Date.now() + grantLifeMs,
    view: DIGEST,
    startMs: 0,
    endMs: 900,
  },
})

/** Each word has nine clips, "a1" to "a9". A second page begins with the last of the first. */
function soundAnswer({ targetId, after }: Body) {
  if (!targetId)
    return { limit: words.length, rows: words.map((id) => ({ targetId: id, writtenForm: id })) }
  const clips = [...(after ? '6789' : '123456')].map((number) => clip(targetId + number))
  return { targetId, clips, nextCursor: after ? null : `${targetId}6` }
}

beforeEach(() => {
  createSessionQueryClient()
  words = ['a', 'b', 'c', 'd']
  requests = []
  answers = {}
  credential = { token: 'secret' }
  grantLifeMs = 600_000
  vi.stubGlobal('fetch', async (_url: string, init: { body: string }) => {
    const body: Body = JSON.parse(init.body)
    requests.push(body)
    const answer = (await answers[body.targetId ?? 'rows']?.()) ?? soundAnswer(body)
    return typeof answer === 'number'
      ? new Response('{}', { status: answer })
      : Response.json(answer)
  })
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const asked = () => requests.map(({ targetId = 'rows', after }) => after ?? targetId)
const read = () => readVertical('en', signal, store)
const turn = () => new Promise((resolve) => setTimeout(resolve, 20))

async function openFeed() {
  const feed = new GuestFeed(store)
  const refresh = async () => feed.receive(await read(), { visible: true })
  const state = () => feed.getSnapshot().state!
  const clipsOf = (id: string) => rowOf(state(), id)?.clips?.map(({ clipId }) => clipId)
  await refresh()
  await expect.poll(() => clipsOf('b')).toBeDefined()
  return { feed, state, refresh, clipsOf }
}

describe('opening', () => {
  it.each([
    { why: 'nothing is stored', stored: {}, opens: { a: 'a1' } },
    { why: 'it is stored', stored: { selectedId: 'c', selectedClipId: 'c3' }, opens: { c: 'c3' } },
    {
      why: 'the clip is gone',
      stored: { selectedId: 'c', selectedClipId: 'c0' },
      opens: { c: 'c1' },
    },
    {
      why: 'the word is gone',
      stored: { selectedId: 'z', selectedClipId: 'a3' },
      opens: { a: 'a1' },
    },
    { why: 'the first word fails', stored: {}, fails: 'a', opens: { b: 'b1' } },
  ])('selects $opens when $why', async ({ stored, fails = '', opens }) => {
    credential = { ...credential, ...stored }
    answers[fails] = () => 404
    const { selectedId, selectedClips } = await read()
    expect([[selectedId], selectedClips]).toEqual([Object.keys(opens), opens])
  })

  it("fails with the first word's error when the second fails too, and retries no refusal", async () => {
    const answered = { ...initialAnswers, level: 'beginner' }
    const record = { version: 1, completed: true, supportLanguage: 'en', step: 'launch' } as const
    await onboardingRecord.set({ ...record, answers: answered }).commit()
    answers = { a: () => 404, b: () => 403 }
    await expect(read()).rejects.toMatchObject({ status: 404, fault: { category: 'validation' } })
    expect(asked()).toEqual(['rows', 'a', 'b'])
    expect(requests[1]).toStrictEqual({ supportLanguage: 'en', targetId: 'a', limit: 6 })
  })

  const row = { targetId: 'a', writtenForm: 'a' }
  it.each([
    { limit: 2, rows: [row] },
    { limit: 0, rows: [] },
    { limit: 1, rows: [{ ...row, writtenForm: '' }] },
  ])('refuses the words %j', async (body) => {
    answers.rows = () => body
    await expect(read()).rejects.toMatchObject({ key: '加载失败，请重试' })
  })
})

it.each([
  { why: 'of another word', page: () => ({ targetId: 'b' }), refused: true },
  { why: 'that is the first and empty', page: () => ({ clips: [] }), refused: true },
  {
    why: 'that is a later one and empty',
    after: 'a0',
    page: () => ({ clips: [] }),
    refused: false,
  },
  { why: 'whose cursor is not in it', page: () => ({ nextCursor: 'a2' }), refused: true },
  {
    why: 'whose cursor stands still',
    after: 'a1',
    page: () => ({ nextCursor: 'a1' }),
    refused: true,
  },
  {
    why: 'without an end',
    page: () => ({ clips: [{ ...clip('a1'), playbackEndMs: null }] }),
    refused: true,
  },
])('refuses a page $why: $refused', async ({ page, after, refused }) => {
  answers.a = () => ({ targetId: 'a', clips: [clip('a1')], ...page() })
  const reading = readHorizontal(
    { token: 't', supportLanguage: 'en' },
    { targetId: 'a', after },
    signal,
  )
  expect(
    await reading.then(
      () => false,
      () => true,
    ),
  ).toBe(refused)
})

it.each([
  { why: 'an expired view', mediaDigest: DIGEST, view: DIGEST, path: undefined },
  { why: 'an expired grant', mediaDigest: DIGEST, path: `/v1/media/${DIGEST}` },
  { why: 'a digest that leaves its path', mediaDigest: '../me?x', path: undefined },
  { why: 'half a character', mediaDigest: '\ud800', path: undefined },
])('sends the token to $path for $why', ({ mediaDigest, view, path }) => {
  const source = guestMediaSource('secret', {
    mediaDigest,
    playback: { ticket: 't', expiresAt: 1, view },
  })
  expect(source && new URL(source.uri).pathname).toBe(path)
})

it('marks the word in its clips, and reads on at the fourth of six, once', async () => {
  const { feed, state, clipsOf } = await openFeed()
  expect(state().rows[0]?.clips?.[0]?.transcript.tokens).toMatchObject([
    { isTarget: true },
    { isTarget: false },
  ])
  feed.select('a', 'a3')
  await expect.poll(() => credential.selectedClipId).toBe('a3')
  expect(asked()).toEqual(['rows', 'a', 'b'])
  feed.select('a', 'a4')
  feed.loadMoreClips()
  await expect.poll(() => clipsOf('a')?.join('')).toBe('a1a2a3a4a5a6a7a8a9')
  expect(asked()).toEqual(['rows', 'a', 'b', 'a6'])
})

it('lets only the later of two selections count', async () => {
  const { feed, state } = await openFeed()
  const slow = Promise.withResolvers<undefined>()
  answers.c = () => slow.promise
  feed.select('c')
  feed.select('a', 'a2')
  slow.resolve(undefined)
  await expect.poll(asked).toContain('d')
  await turn()
  expect([state().selectedId, credential]).toMatchObject([
    'a',
    { selectedId: 'a', selectedClipId: 'a2' },
  ])
})

it('keeps a failure on its word, and reads that again when it is selected', async () => {
  const { feed, state, clipsOf } = await openFeed()
  answers.c = () => 404
  feed.select('b')
  await expect.poll(() => rowOf(state(), 'c')?.error).toMatchObject({ status: 404 })
  answers = {}
  feed.select('c')
  expect(rowOf(state(), 'c')?.error).toBeNull()
  await expect.poll(() => clipsOf('c')).toHaveLength(6)
  await expect.poll(() => credential.selectedClipId).toBe('c1')
})

describe('a refresh', () => {
  it('takes the new order, and keeps the loaded clips and the selected word', async () => {
    const { state, refresh, clipsOf } = await openFeed()
    words = ['d', 'c', 'b']
    await refresh()
    expect(state().rows.map(({ targetId }) => targetId)).toEqual(['a', 'd', 'c', 'b'])
    expect([state().selectedId, clipsOf('b')?.length]).toEqual(['a', 6])
  })

  it('replaces the feed of another guest', async () => {
    const { state, refresh } = await openFeed()
    credential = { token: 'another', selectedId: 'c' }
    await refresh()
    expect(state()).toMatchObject({ token: 'another', selectedId: 'c' })
  })

  it.each([
    { movesOn: false, selected: 'n' },
    { movesOn: true, selected: 'a' },
  ])('lets a new word be selected once its video is here: %j', async ({ movesOn, selected }) => {
    const download = Promise.withResolvers<void>()
    const downloads = vi.spyOn(clipPreparation, 'downloadMedia').mockReturnValue(download.promise)
    const { feed, state, refresh } = await openFeed()
    words = ['a', 'n', 'b']
    await refresh()
    feed.select('n')
    await expect.poll(() => downloads.mock.calls).toHaveLength(1)
    expect(state().selectedId).toBe('a')
    if (movesOn) feed.select('a', 'a2')
    download.resolve()
    await expect.poll(() => credential.selectedId).toBe(selected)
    await turn()
    expect(state().selectedId).toBe(selected)
  })
})

it('renews only the grants that end within two minutes', async () => {
  grantLifeMs = 119_000
  answers.b = () => ((grantLifeMs = 600_000), undefined)
  const { feed, state } = await openFeed()
  feed.renewSoon()
  const end = () => state().rows[0]?.clips?.[0]?.playback?.expiresAt
  await expect.poll(end).toBeGreaterThan(Date.now() + 500_000)
  expect(asked()).toEqual(['rows', 'a', 'b', 'a'])
})

it('says when the selection could not be saved', async () => {
  const { feed } = await openFeed()
  vi.spyOn(store, 'save').mockRejectedValue('full')
  feed.select('a', 'a2')
  await expect
    .poll(() => feed.getSnapshot().saveFailure)
    .toMatchObject({ key: '无法保存本机选择记录。' })
})

it('opens again where the guest left it, as after a lost connection', async () => {
  const wrapper = ({ children }: { children: ReactNode }) =>
    createElement(QueryClientProvider, { client: getSessionQueryClient() }, children)
  const open = async () => {
    const view = renderHook(() => useGuestFeed({ supportLanguage: 'en', visible: true }, store), {
      wrapper,
    })
    await vi.waitFor(() => expect(view.result.current.state).toBeDefined())
    return view
  }
  const { result, unmount } = await open()
  act(() => result.current.feed.select('c', 'c2'))
  await vi.waitFor(() => expect(credential.selectedClipId).toBe('c2'))
  unmount()
  await turn()
  const again = await open()
  expect(again.result.current.state).toMatchObject({ selectedId: 'c', selectedClips: { c: 'c2' } })
})
