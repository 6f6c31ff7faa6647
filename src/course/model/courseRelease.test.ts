/*
 * Checks what parseCourseRelease and parseCourseDirectory accept and with which message they
 * refuse the rest. Both hand back the very object they were given, which the tests check by
 * identity. Refusals start from a sound release or a small fixture directory with something
 * changed, and the expected message shows which check caught it.
 */
import { describe, expect, it } from 'vitest'
import { parseCourseDirectory, type PathNode } from './courseDirectory'
import { parseCourseRelease } from './courseRelease'
import { directoryOf, kanaDirectory, level, node, review, row } from './directory.fixture'

/**
 * Digests are 64 characters in lower case; the same text in capitals is refused below.
 */
const DIGEST = 'a'.repeat(64)
/**
 * The three places that hold the digest have to agree: a different `revision`, or a `url` with a
 * slash added, makes the descriptor invalid.
 */
const descriptor = {
  sha256: DIGEST,
  revision: DIGEST,
  byteCount: 9,
  url: `/v1/content/packages/${DIGEST}`,
}
const lesson = { id: 'one', title: 'One', revision: 1, cardRevisions: { card: 1 }, descriptor }
const player = { buildId: DIGEST, hostVersion: 1 }

/**
 * `future` stands for a field this code does not know, which must survive parsing. Keys in
 * `manifest` replace the sound ones.
 */
const release = (manifest: object = {}, releaseId = '20') => ({
  releaseId,
  future: true,
  manifest: {
    schemaVersion: 1,
    player,
    lessons: [lesson],
    directory: directoryOf(level('l', [node('one')])),
    ...manifest,
  },
})

describe('a release', () => {
  it('comes back as it is', () => {
    const sound = release()
    expect(parseCourseRelease(sound)).toBe(sound)
  })

  // A release id is a whole number from 1 up without leading zeros. The last case also holds a
  // broken lesson, yet the host version has to be reported, as it is checked before the lessons
  // are looked at.
  it.each([
    null,
    release({}, '0'),
    release({}, '01'),
    release({}, '1.5'),
    release({ player: { ...player, buildId: DIGEST.toUpperCase() } }),
    release({ player: { ...player, hostVersion: 2 }, lessons: [null] }),
  ])('is unsupported (%#)', (value) => {
    // An Error object makes toThrow compare the whole message, where a plain string would match a
    // part of it.
    expect(() => parseCourseRelease(value)).toThrow(new Error('Unsupported course release.'))
  })

  it.each([
    { descriptor: { ...descriptor, url: `${descriptor.url}/` } },
    { descriptor: { ...descriptor, revision: 'b'.repeat(64) } },
    { descriptor: { ...descriptor, byteCount: 0 } },
    { cardRevisions: {} },
  ])('is refused for a lesson with %j', (change) => {
    expect(() => parseCourseRelease(release({ lessons: [{ ...lesson, ...change }] }))).toThrow(
      new Error('Invalid published course descriptor.'),
    )
  })
})

describe('a directory', () => {
  // This lesson is not in the published list `['one']`. A session may name such a lesson, whereas
  // a node's `lessonId` may not.
  const sessions = [{ lessonId: 'later' }]
  const withAlphabet = (base: PathNode, change: object) => ({
    ...base,
    alphabet: { ...base.alphabet!, ...change },
  })

  // The second review lists the rows of the first one as well, because reviews are cumulative. A
  // level whose section has no nodes is accepted too.
  it.each([
    kanaDirectory(
      row('a'),
      row('k'),
      review('1', ['a', 'k']),
      row('s'),
      review('2', ['a', 'k', 's']),
    ),
    directoryOf(
      level('l', [
        node('n', { lessonId: 'one' }),
        node('m', { sessions: [{ lessonId: 'one' }, ...sessions] }),
      ]),
      level('empty', []),
    ),
  ])('is taken (%#)', (directory) => {
    expect(parseCourseDirectory(directory, ['one'])).toBe(directory)
  })

  // A kana row is tied to its section: the same row a fails on identity in a section with another
  // id. A review of a single row is refused, as is one that leaves out earlier rows or lists their
  // characters in another order, かきあい instead of あいかき.
  it.each([
    ['levels', directoryOf()],
    ['node lesson', directoryOf(level('l', [node('n', { lessonId: 'unpublished' })]))],
    [
      'duplicate path session lesson ID',
      directoryOf(level('l', [node('n', { sessions }), node('m', { sessions })])),
    ],
    // What repeats is looked for only after the walk.
    ['node sessions', directoryOf(level('l', [node('n'), node('n'), node('m', { sessions: [] })]))],
    ['duplicate level ID', directoryOf(level('l', [node('n')]), level('l', [node('n')]))],
    [
      'alphabet row character scope',
      kanaDirectory(withAlphabet(row('a'), { characters: ['あ', 'イ'] })),
    ],
    ['alphabet row character scope', kanaDirectory(withAlphabet(row('a'), { characters: ['あ'] }))],
    ['alphabet row identity', kanaDirectory(withAlphabet(row('a'), { row: 'k' }))],
    ['alphabet row identity', directoryOf(level('l', [row('a')]))],
    ['alphabet cumulative review identity', kanaDirectory(row('a'), review('1', ['a']))],
    [
      'alphabet review must cover preceding rows cumulatively',
      kanaDirectory(
        row('a'),
        row('k'),
        review('1', ['a', 'k']),
        row('s'),
        row('t'),
        review('2', ['s', 't']),
      ),
    ],
    [
      'alphabet review character scope disagrees with rows',
      kanaDirectory(
        row('a'),
        row('k'),
        withAlphabet(review('1', ['a', 'k']), { characters: [...'かきあい'] }),
      ),
    ],
  ])('is refused: %s', (reason, directory) => {
    expect(() => parseCourseDirectory(directory, ['one'])).toThrow(
      new Error(`Invalid course catalogue: ${reason}`),
    )
  })
})
