/*
 * Drives a FeedObservation through visits, selections and playback samples, and checks the product
 * events that come out. An observer collects them in an array that is renewed before each test.
 * The last test covers the separate wait for a video, whose durations go to a sink instead.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setDurationSink } from '@/lib/telemetry/monitoring'
import { addProductObserver, type ProductEvent } from '@/lib/reporting/productEvents'
import { FeedObservation } from './feedObservation'
import { createVideoWait } from './videoWait'

let events: ProductEvent[]
let feed: FeedObservation
beforeEach(() => {
  events = []
  feed = new FeedObservation('member')
  // Vitest runs a function returned from beforeEach as cleanup after the test.
  return addProductObserver((event) => events.push(event))
})
afterEach(() => setDurationSink(undefined))

/**
 * The first letter is the group: a1 and a2 are alternatives in group a, and b1 lies in group b.
 */
const select = (page: string) => feed.select({ page, clip: page, group: page[0]!, alternatives: 3 })
const named = (name: string) =>
  events.filter((event) => event.name === name).map(({ properties }) => properties)

it('sends nothing outside a visit', () => {
  select('a1')
  feed.visibleFrame('a1')
  feed.unavailable('feed_error')
  feed.select()
  expect(events).toEqual([])
})

it('follows the learner through groups, out of the feed and back', () => {
  feed.visitVisible(true)
  // The repeated a2 finds its view open, so it makes no second selection event.
  for (const page of ['a1', 'a2', 'a2', 'b1']) select(page)
  feed.unavailable('media_unavailable')
  feed.unavailable('media_unavailable')
  feed.visitVisible(false)
  // Coming back selects b1 again by itself, which gives the second entry.
  feed.visitVisible(true)
  feed.visitVisible(false)

  const selections = named('feed_clip_selected')
  expect(selections.map(({ direction }) => direction)).toEqual([
    'entry',
    'horizontal',
    'vertical',
    'entry',
  ])
  // The three arrivals are group a, group b, and group b again after the return.
  expect(new Set(selections.map((fields) => fields.group_occurrence_id)).size).toBe(3)
  expect([named('feed_group_explorable').length, named('feed_unavailable').length]).toEqual([3, 1])
  expect(named('feed_view_summary').map(({ outcome }) => outcome)).toEqual([
    'changed_clip',
    'changed_clip',
    'media_unavailable',
    'left_feed',
  ])
})

// With a tolerance of 180 ms, 400 ms at normal speed allow a step of 580, so 581 is a seek. The
// stall fails because its 2000 ms gap is over 1500.
it.each([
  { why: 'at half speed', media: 200, clock: 400, rate: 0.5, watched: 400 },
  { why: 'at double speed', media: 800, clock: 400, rate: 2, watched: 400 },
  { why: 'after a stall', media: 2000, clock: 2000, rate: 1, watched: 0 },
  { why: 'after a seek', media: 581, clock: 400, rate: 1, watched: 0 },
  { why: 'after a loop', media: -100, clock: 400, rate: 1, watched: 0 },
])('counts $watched ms $why', ({ media, clock, rate, watched }) => {
  feed.visitVisible(true)
  select('a1')
  feed.visibleFrame('a1')
  feed.advance('a1', 1000, 0, rate)
  feed.advance('a1', 1000 + media, clock, rate)
  feed.ended('a1')
  feed.ended('a1')
  feed.select()
  // Without a counted sample both ends are ignored, hence no loops.
  expect(named('feed_view_summary')).toMatchObject([{ watch_ms: watched, loops: watched ? 2 : 0 }])
  expect(named('clip_watched_to_end')).toHaveLength(watched ? 1 : 0)
})

it('keeps an entry wait until a swipe supersedes it, and ends a wait only for its own page', () => {
  const waits: unknown[] = []
  setDurationSink((_name, _ms, { direction, outcome }) => waits.push([direction, outcome]))
  const wait = createVideoWait('member')
  wait.start('entry')
  wait.start('entry')
  wait.start('horizontal', { page: 'a2' })
  // This page isn't the one being waited for, so the wait goes on.
  wait.finish('unavailable', { group: 'a', page: 'a1' })
  wait.finish('ready', { group: 'a', page: 'a2' })
  wait.cancel()
  expect(waits).toEqual([
    ['entry', 'superseded'],
    ['horizontal', 'ready'],
  ])
})
