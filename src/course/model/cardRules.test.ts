/*
 * Tests `assertCardRules` with cards that must pass and cards that must fail with a certain
 * message. Small helpers vary the shared fixtures so that the expected rule is the first to break.
 * The accepted cards are checked with the authors' rules switched on, the refused ones mostly
 * without them, and the last table compares both modes on the same card.
 */
import { describe, expect, it } from 'vitest'
import { assertCardRules } from './cardRules'
import { ASK, card, exercises, text, usage, video, videoBlock } from './cards.fixture'
import type { CourseActivity, CourseBlock, CourseMaterial } from './CourseCard'

/**
 * Only あ can be traced in these tests, so a write card with another target is refused.
 */
const tracingImages = new Map([['あ', { target: 'あ' }]])
/**
 * Returns a function, because `expect` has to make the call itself to catch what it throws.
 */
const check = (value: unknown, options?: { authoring: boolean }) => () =>
  assertCardRules(value, tracingImages, options)

const { choice, gapSelect, tapComplete, wordOrder, write } = exercises
/**
 * `more` is spread last, so it can replace any field, such as the options or the cue policy.
 */
const ask = (prompt: CourseBlock[], more = {}): CourseActivity => ({ ...choice, prompt, ...more })
const teach = (content: CourseBlock[], more = {}): CourseActivity =>
  ({ ...usage(), content, ...more }) as CourseActivity
/**
 * Speech has text, a language and a reading, while the recording below has an address instead. A
 * mix of both is refused further down.
 */
const speech = { kind: 'audio', id: 's', text: '本', language: 'ja-JP', reading: 'ほん' } as const
const recording = { kind: 'audio', id: 'r', uri: 'https://media.example/r.mp3' } as const
const sound = { kind: 'audio', materialId: 's' } as const
/**
 * Text and reading agree with the speech `s` that it names. Tests change one of them to break the
 * pronunciation rules.
 */
const book = { kind: 'utterance', text: '本', reading: 'ほん', audioMaterialId: 's' } as const
const flashcard = { kind: 'flashcard', prompt: [videoBlock(['v'])], answer: ASK } as const
/**
 * Each pair is the start and end of a cue in milliseconds. The cue tests show the limits of the
 * clip: 1000 and 3000 are still inside, 999 and 3001 are not.
 */
const cues = (...times: [number, number][]) => ({
  mode: 'authored',
  cues: times.map(([startMs, endMs]) => ({ startMs, endMs })),
})

// The word that several clips say has no audio of its own and still passes, whereas further down a
// taught word with neither audio nor video is refused. Two videos are allowed there because the
// card teaches and has source captions.
it.each<[string, CourseActivity, CourseMaterial[]?]>([
  ...Object.values(exercises).map((activity): [string, CourseActivity] => [
    activity.kind,
    activity,
  ]),
  ['a flashcard', flashcard, [video('v')]],
  ['an explained use', usage()],
  ['a word that is heard', teach([book, sound]), [speech]],
  [
    'a word that several clips say',
    teach([{ kind: 'utterance', text: '本' }, videoBlock(['v', 'w'], { mode: 'source' })]),
    [video('v'), video('w')],
  ],
  ['a question to be heard', ask([sound], { cuePolicy: 'listeningOnly' }), [speech]],
  [
    'captions that follow each other',
    teach([videoBlock(['v'], cues([1000, 2000], [2000, 3000])), book]),
    [video('v'), speech],
  ],
])('takes %s', (_what, activity, materials) => {
  // Authoring adds rules, so these cards also show that the stricter check leaves good cards
  // alone.
  expect(check(card(activity, materials), { authoring: true })).not.toThrow()
})

// These break the frame of the card rather than its content: its version, its activity, its
// materials or a field that doesn't belong.
it.each<[string, unknown]>([
  ['Unsupported course card: card contract', null],
  ['Unsupported course card: card contract', { ...card(choice), schemaVersion: 2 }],
  ['Unsupported course card: card contract', { ...card(choice), activity: undefined }],
  ['Unsupported course card: quiz', { ...card(choice), activity: { kind: 'quiz' } }],
  ['Unsupported course card: obsolete presentation field', { ...card(choice), presentation: 1 }],
  ['Unsupported course card: materials', { ...card(choice), materials: undefined }],
  ['Unsupported course card: category', { ...card(choice), category: 'presentation' }],
  ['Unsupported course card: playback gate', { ...card(choice), requiredPlayback: true }],
])('refuses with "%s"', (message, value) => {
  expect(check(value)).toThrow(message)
})

describe('materials are refused', () => {
  it.each<[string, CourseMaterial[]]>([
    ['materials: duplicate ID', [speech, { ...recording, id: 's' }]],
    ['video v: empty/reversed span', [video('v', { endMs: 1000 })]],
    ['audio source', [{ ...recording, uri: 'http://media.example/r.mp3' }]],
    ['audio source', [{ ...recording, text: '本' }]],
    ['speech source', [{ ...speech, text: ' ' }]],
    ['speech source', [{ ...speech, language: 'ja' }]],
    ['speech reading must be Japanese', [{ ...speech, reading: 'hon' }]],
    ['materials: unused definitions', [speech]],
  ])('with "%s"', (message, materials) => {
    // The choice uses none of these materials, yet only the last list is refused for that. The
    // others show that a material's own form is checked before its use.
    expect(check(card(choice, materials))).toThrow(message)
  })
})

describe('what a learner sees is refused', () => {
  const v = video('v')
  // Materials are left out where the check must fail before or at the lookup. The listening row
  // with `book` names the missing speech `s`, but the rule on visible text comes first. In the
  // image row `s` exists and is of the wrong kind. The duplicate clip is `v` again under the ID
  // `w`, so only its span gives it away. The three cue lists overlap by one millisecond, start one
  // too early and end one too late.
  it.each<[string, CourseActivity, CourseMaterial[]?]>([
    ['empty content', ask([])],
    ['content block', ask([{ kind: 'table' } as never])],
    ['text', ask([text(' ')])],
    ['material s: expected audio', ask([sound])],
    ['material s: expected image', ask([{ kind: 'image', materialId: 's' }]), [speech]],
    ['pronunciation text must match utterance', teach([{ ...book, text: '犬' }]), [speech]],
    ['pronunciation reading must match utterance', teach([{ ...book, reading: 'もと' }]), [speech]],
    [
      'exercise: audio stimulus must use TTS, not a recording',
      ask([{ kind: 'audio', materialId: 'r' }]),
      [recording],
    ],
    [
      'listening: visible utterance reveals target text',
      ask([book], { cuePolicy: 'listeningOnly' }),
    ],
    [
      'listeningOnly: image is not an audio stimulus',
      ask([{ kind: 'image', materialId: 'i' }], { cuePolicy: 'listeningOnly' }),
      [{ kind: 'image', id: 'i' }],
    ],
    [
      'listeningOnly: video must not contain known embedded text',
      ask([videoBlock(['v'])], { cuePolicy: 'listeningOnly' }),
      [video('v', { embeddedText: 'present' })],
    ],
    ['listeningOnly: missing video or audio stimulus', ask(ASK, { cuePolicy: 'listeningOnly' })],
    [
      'exercise: video captions reveal answers; captions must be hidden',
      ask([videoBlock(['v'], { mode: 'source' })]),
      [v],
    ],
    ['video pool', ask([videoBlock([])])],
    ['video pool', ask([videoBlock(['v', 'v'])]), [v]],
    [
      'video pool requires source or sourceTarget teaching',
      ask([videoBlock(['v', 'w'])]),
      [v, video('w')],
    ],
    [
      'duplicate pool clip',
      teach([videoBlock(['v', 'w'], { mode: 'source' })]),
      [v, { ...v, id: 'w' }],
    ],
    [
      'video: only the primary content can reference video',
      ask(ASK, { options: [{ id: 'a', content: [videoBlock(['v'])] }] }),
      [v],
    ],
    ...[cues([1000, 2000], [1999, 3000]), cues([999, 2000]), cues([1000, 3001])].map(
      (captions): [string, CourseActivity, CourseMaterial[]] => [
        'captions: outside clip, overlapping or out of order',
        teach([videoBlock(['v'], captions)]),
        [v],
      ],
    ),
    ['video: at most one primary video block', ask([videoBlock(['v']), videoBlock(['v'])]), [v]],
    ['tracing: no video', { ...write, prompt: [videoBlock(['v'])] }, [v]],
    ['flashcard: one video', { ...flashcard, prompt: [...ASK, videoBlock(['v'])] }, [v]],
  ])('with "%s"', (message, activity, materials) => {
    // Authoring is off here, so these rules also hold for cards that reach a learner.
    expect(check(card(activity, materials))).toThrow(message)
  })
})

describe('an exercise is refused', () => {
  const { gaps, tokens } = tapComplete
  // `slice(1)` takes away the first gap or token, which leaves a slot without its gap or a gap
  // without its answer. Pointing the gaps at token 1 makes them share it, although a complete
  // answer needs distinct tokens. In the accepted order 1, 9 there is no token 9. The write card
  // with target い keeps its old tracing ID, so the two no longer match.
  it.each<[string, CourseActivity]>([
    ['options: duplicate ID', { ...choice, options: [choice.options[0]!, choice.options[0]!] }],
    ['correctOptionId: missing option', { ...choice, correctOptionId: 'c' }],
    ['gaps: no slots', { ...gapSelect, sentence: [{ text: 'これ' }] }],
    ['gaps: repeated slot', { ...gapSelect, sentence: [{ slotId: 'g' }, { slotId: 'g' }] }],
    ['gaps: duplicate ID', { ...gapSelect, gaps: [gapSelect.gaps[0]!, gapSelect.gaps[0]!] }],
    ['gaps: slot mismatch', { ...gapSelect, sentence: [{ slotId: 'x' }] }],
    ['tapComplete gaps: slot mismatch', { ...tapComplete, gaps: gaps.slice(1) }],
    ['tapComplete tokens: duplicate ID', { ...tapComplete, tokens: [...tokens, tokens[0]!] }],
    ['tapComplete: missing answer token', { ...tapComplete, tokens: tokens.slice(1) }],
    [
      'tapComplete: each gap needs its own token instance',
      { ...tapComplete, gaps: gaps.map((gap) => ({ ...gap, correctTokenId: '1' })) },
    ],
    [
      'tapComplete: kanji token needs an explicit reading',
      { ...tapComplete, tokens: [...tokens, { id: '4', text: '本' }] },
    ],
    ['tokens: duplicate ID', { ...wordOrder, tokens: [...wordOrder.tokens, wordOrder.tokens[0]!] }],
    [
      'wordOrder tokens must use Japanese readings',
      { ...wordOrder, tokens: [{ id: '1', text: '本' }] },
    ],
    ['acceptedOrders: missing token', { ...wordOrder, acceptedOrders: [['1', '9']] }],
    ['wordOrder: assemble Japanese with kana', { ...wordOrder, acceptedOrders: [['3']] }],
    ['write: missing or mismatched tracing asset', { ...write, target: 'い' }],
    ['write: missing or mismatched tracing asset', { ...write, mode: 'free' } as never],
    ['guidedPath: completion is supplied', { ...write, feedback: { correct: ASK } }],
    ['write: requires a visible reference', { ...write, cuePolicy: 'hidden' }],
  ])('with "%s"', (message, activity) => {
    expect(check(card(activity))).toThrow(message)
  })
})

describe('whoever is taught a word hears it', () => {
  // In the first two rows nothing can be heard at all. In the third a separate audio block plays
  // the word, but the utterance names no audio itself, which is refused with a message of its own.
  it.each<[string, CourseActivity, CourseMaterial[]?]>([
    [
      'teaching: standard pronunciation required',
      teach([{ kind: 'utterance', text: '本', reading: 'ほん' }]),
    ],
    [
      'teaching: standard pronunciation required',
      teach([{ kind: 'utterance', text: '本' }], { purpose: 'rule' }),
    ],
    [
      'teaching utterance: standard pronunciation required',
      teach([sound, { kind: 'utterance', text: '本' }]),
      [speech],
    ],
  ])('or it is refused with "%s"', (message, activity, materials) => {
    expect(check(card(activity, materials))).toThrow(message)
  })
})

// The last row's accepted order has six chunks, one more than the message allows.
it.each<[string, CourseActivity]>([
  [
    'assessment: explanatory prompt reveals the tested rule',
    ask([text('「これ」表示近处的东西。')]),
  ],
  [
    'choice: prompt translation reveals the answer',
    ask([{ kind: 'utterance', text: '本', meaning: 'book' }]),
  ],
  [
    'wordOrder: use gapSelect when an answer needs more than five chunks',
    { ...wordOrder, acceptedOrders: [['1', '2', '3', '1', '2', '3']] },
  ],
])('tells authors "%s", and learners nothing', (message, activity) => {
  // A text given to `toThrow` needs to be only part of the message, so the table can leave out the
  // advice that follows, such as "put it in feedback".
  expect(check(card(activity), { authoring: true })).toThrow(message)
  // The same card must pass with authoring off, so these three rules never keep a lesson from a
  // learner.
  expect(check(card(activity))).not.toThrow()
})
