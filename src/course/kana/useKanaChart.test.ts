// @vitest-environment jsdom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { kanaChartGroups } from '@/course/syllabary/kanaChartGroups'
import { getDeviceDatabase } from '@/lib/device/openDeviceDatabase'
import { playingSounds } from '@/platform/audio/index.node'
import { kanaChartPreferences } from './kanaChartPreferences'
import type { KanaChartProps } from './KanaChartProps'
import { useKanaChart } from './useKanaChart'

// The tests share one stored record, so each has to start from the defaults. `void` keeps the hook
// from returning a value, since Vitest would call a returned function as a cleanup.
beforeEach(async () => void (await kanaChartPreferences.reset().commit()))
afterEach(cleanup)

const cells = kanaChartGroups.flatMap(({ rows }) => rows.flat())
/**
 * Gives a step that takes the chart later, so that it runs against the state of that moment. The
 * kana has to be in the table, as the `!` hides a failed search.
 */
const tap = (kana: string) => (chart: KanaChartProps) =>
  chart.onCell(cells.find(({ hiragana }) => hiragana === kana)!)

async function openChart() {
  const { result } = renderHook(() => useKanaChart({ onClose() {} }))
  await waitFor(() => expect(result.current.ready).toBe(true))
  /** Edits are stored in order, so all before it are through once the switch has come back. */
  const settle = async () => {
    // Flips whatever is set now, so there is a change to wait for. Each call therefore leaves the
    // katakana switch the other way round.
    const flipped = !result.current.preferences.showKatakana
    act(() => result.current.onKatakana(flipped))
    await waitFor(() => expect(result.current.preferences.showKatakana).toBe(flipped))
  }
  return { result, settle }
}

// Each tap on a kana counts, but at most the last one opens its strokes. A contracted sound opens
// none, and a change of tab drops the opening that was due.
it.each([
  { why: 'two quick taps', steps: [tap('し'), tap('あ')], clicks: { し: 1, あ: 1 }, opens: 'あ' },
  { why: 'a contracted sound', steps: [tap('きゃ')], clicks: { きゃ: 1 }, opens: undefined },
  { why: 'a gap', steps: [tap('')], clicks: {}, opens: undefined },
  {
    why: 'a tap and a change of tab',
    steps: [tap('し'), (chart: KanaChartProps) => chart.onTab('voiced')],
    clicks: { し: 1 },
    opens: undefined,
  },
])('opens $opens after $why', async ({ steps, clicks, opens }) => {
  const { result, settle } = await openChart()
  // Each step has its own `act`, so the next one reads the chart as rendered after it. `settle`
  // then makes sure the edits are stored before anything is checked.
  for (const step of steps) act(() => step(result.current))
  await settle()
  expect(result.current.preferences.clicks).toEqual(clicks)
  expect(result.current.detail?.character).toBe(opens)
})

it('plays the last kana again after its sound has failed', async () => {
  const { result } = await openChart()
  // A contracted sound plays without opening the strokes.
  act(() => tap('きゃ')(result.current))
  await waitFor(() => expect(playingSounds).toHaveLength(1))
  const [{ uri, onError }] = playingSounds as [(typeof playingSounds)[number]]
  // Fails the sound by hand through the callback that the player was given.
  act(onError)
  await waitFor(() =>
    expect(result.current).toMatchObject({ errorKind: 'audio', error: expect.any(String) }),
  )
  act(result.current.onRetry)
  // Matching against an array of one also checks that the failed sound is no longer listed beside
  // the new one.
  await waitFor(() => expect(playingSounds).toMatchObject([{ uri }]))
  expect(result.current.error).toBeFalsy()
})

it('counts a tap that couldn’t be stored once, when it is retried', async () => {
  const { result, settle } = await openChart()
  const database = await getDeviceDatabase()
  // Makes each insert into the receipts table fail, and with it the storing of the tap. The test
  // depends on the name of that table.
  await database.execute(
    `CREATE TRIGGER full BEFORE INSERT ON ps_data_local__local_device_receipts BEGIN SELECT RAISE(FAIL, 'disk full'); END`,
  )
  act(() => tap('し')(result.current))
  await waitFor(() => expect(result.current.errorKind).toBe('preferences'))
  // Has to come before the retry, which would otherwise fail in the same way.
  await database.execute('DROP TRIGGER full')
  act(result.current.onRetry)
  await settle()
  // The count is 1 although the tap was tried twice, and a tap stored by a retry doesn't open the
  // strokes.
  expect(result.current).toMatchObject({ detail: null, preferences: { clicks: { し: 1 } } })
})
