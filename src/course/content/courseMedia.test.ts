/*
 * Checks how a lesson's videos and sounds are chosen, granted and held ready. The video cases
 * share four cards with the digests a, a, b and c, so that repeats and the end of the list both
 * occur. The cache case reads the preparations out of the player double, while the speech cases
 * build one teaching card each and look at the request that comes out.
 */
import { describe, expect, it } from 'vitest'
import { player } from '@/platform/clip-preparation/index.node'
import { cardAutoplayAudioId } from '../model/cardAutoplayAudioId'
import { card, exercises, video, videoBlock } from '../model/cards.fixture'
import type { AudioMaterial, CourseBlock, VideoMaterial } from '../model/CourseCard'
import { CourseMediaCache } from './CourseMediaCache'
import { courseSpeechSource } from './courseSpeech'
import { coursePlaybackSource, courseVideoPreloadWindow } from './courseVideo'
import { withSharedWindows } from './withSharedWindows'

/**
 * The card gets its own id while the material keeps the id v, so cards can show the same video and
 * still be told apart by cardId.
 */
const showing = (id: string, material: VideoMaterial) =>
  card({ ...exercises.choice, prompt: [videoBlock([material.id])] }, [material], id)
const cards = ['a', 'a', 'b', 'c'].map((digest, at) =>
  showing(`card-${at}`, video('v', { digest })),
)

describe('videos', () => {
  // From card 0, card-1 repeats the digest and span of card-0 and is passed over, so card-2 is
  // second and the limit of two ends the search before card-3. From card 3 a single video is left.
  it('are chosen ahead two at a time, each once', () => {
    expect(courseVideoPreloadWindow(cards, 0).map(({ cardId }) => cardId)).toEqual([
      'card-0',
      'card-2',
    ])
    expect(courseVideoPreloadWindow(cards, 3).map(({ cardId }) => cardId)).toEqual(['card-3'])
  })

  it('play by the grant of their card before that of their clip', () => {
    const grant = (ticket: string) => ({ ticket, expiresAt: Date.now() + 60_000 })
    // The first key joins card and material id, the second is a clip id. The card named other has
    // no key of its own and falls back to the clip's.
    const grants = { 'card/v': grant('own'), clp_v: grant('shared') }
    const material = video('v', { digest: 'a'.repeat(64) })
    expect(coursePlaybackSource('https://m', { ...material, cardId: 'card' }, grants)?.uri).toMatch(
      /=own$/,
    )
    expect(
      coursePlaybackSource('https://m', { ...material, cardId: 'other' }, grants)?.uri,
    ).toMatch(/=shared$/)
  })

  // A shared window replaces the clip's own 1000 to 3000 span when its digest is that of the
  // material and it has a length. Another digest, or a window from 500 to 500, leaves the span as
  // it was.
  it.each([
    { window: { digest: 'a', startMs: 0, endMs: 500 }, span: [0, 500] },
    { window: { digest: 'other', startMs: 0, endMs: 500 }, span: [1000, 3000] },
    { window: { digest: 'a', startMs: 500, endMs: 500 }, span: [1000, 3000] },
  ])('span $span under the shared window $window', ({ window, span: [startMs, endMs] }) => {
    const lesson = withSharedWindows({ id: 'l', title: 'L', revision: 1, cards }, { clp_v: window })
    expect(lesson.cards[0]!.materials![0]).toMatchObject({ startMs, endMs })
  })

  it('are held ready only while they are wanted, whatever fails on the way', async () => {
    const prepared = () => [...player.preparations.values()].map(({ uri }) => uri)
    const cache = new CourseMediaCache('https://m', courseVideoPreloadWindow(cards, 0))
    cache.start(async ({ digest }) => {
      if (digest === 'a') throw new Error('No grant.')
      return { uri: digest, headers: {} }
    })
    // The resolver throws for a, yet b still becomes ready: one failure must not hold up the rest
    // of the window.
    await expect.poll(prepared).toEqual(['b'])
    cache.prioritize(courseVideoPreloadWindow(cards, 3))
    // Moving on to card 3 must both drop b and prepare c.
    await expect.poll(prepared).toEqual(['c'])
    cache.stop()
    // Read without polling, so stop has to empty the preparations before it returns.
    expect(prepared()).toEqual([])
  })
})

describe('speech', () => {
  const speaking = (
    audio: Partial<AudioMaterial>,
    purpose = 'vocabulary',
    more: CourseBlock[] = [],
  ) => {
    // The utterance repeats the text of the audio and points at its id, since a reading and
    // identity are taken over only when both agree.
    const said: CourseBlock = {
      kind: 'utterance',
      text: audio.text ?? '猫',
      reading: 'ねこ',
      identityId: 'idn',
      audioMaterialId: 's',
    }
    const activity = {
      kind: 'teaching',
      purpose,
      completion: 'acknowledged',
      content: [said, ...more],
    } as const
    return card(activity, [{ kind: 'audio', id: 's', language: 'ja-JP', ...audio }])
  }

  it.each([
    { audio: { text: 'シ', reading: 'し' }, source: { kana: 'し', context: 'card/s@1' } },
    { audio: { text: 'は', reading: 'わ' }, source: { text: 'は', reading: 'わ' } },
    { audio: { text: 'し', language: 'en-US' }, source: { text: 'し' } },
    { audio: { uri: 'https://m/a.mp3' }, source: { uri: 'https://m/a.mp3' } },
    {
      audio: { text: '猫' },
      source: {
        text: '猫',
        reading: 'ねこ',
        identityId: 'idn',
        courseLessonId: 'l',
        persist: true,
        noSystemFallback: true,
      },
    },
  ])('of $audio is $source', ({ audio, source }) => {
    expect(courseSpeechSource(speaking(audio), 's', 'l')).toMatchObject(source)
  })

  it('plays by itself only where a card has one sound and explains nothing', () => {
    const cat = { text: '猫' }
    const another: CourseBlock = { kind: 'audio', materialId: 't' }
    // In turn: one sound on a vocabulary card, the same sound on a usage card, and a vocabulary
    // card with a second sound.
    const candidates = [
      speaking(cat),
      speaking(cat, 'usage'),
      speaking(cat, 'vocabulary', [another]),
    ]
    expect(candidates.map(cardAutoplayAudioId)).toEqual(['s', undefined, undefined])
  })
})
