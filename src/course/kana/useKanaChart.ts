/*
 * Runs the kana chart screen: it holds the chosen tab and the open stroke dialog, and returns the
 * handlers that change them together with the data to draw. A tap vibrates, plays the kana and
 * sends a click to the preferences, and the preferences that come back decide whether the dialog
 * opens. That answer arrives later, so the dialog state and the `latestTap` ref must be changed
 * together whenever a pending dialog should be dropped.
 */
import { useMemo, useRef, useState } from 'react'
import type { KanaGroupId } from '@/course/syllabary/hiraganaTable'
import { kanaChartGroups, type KanaChartCell } from '@/course/syllabary/kanaChartGroups'
import { kanaStrokeImage } from '@/course/syllabary/kanaStrokeImage'
import { useSpeechPlayer } from '@/media/speech/useSpeechPlayer'
import { useHapticScope } from '@/ui/haptics'
import { useStableActions } from '@/ui/useStableActions'
import type { KanaChartProps } from './KanaChartProps'
import { opensKanaStrokes } from './kanaPreferences'
import { useKanaChartPreferences } from './useKanaChartPreferences'

type Dialog = { cell: KanaChartCell; script: 'hiragana' | 'katakana'; replay: number }

/** A tap on a kana is felt, heard and counted, and may then show how the kana is written. */
export function useKanaChart({ onClose }: { onClose: () => void }): KanaChartProps {
  const preferences = useKanaChartPreferences()
  const speech = useSpeechPlayer()
  const haptics = useHapticScope()
  const [tab, setTab] = useState<KanaGroupId>('clear')
  const [dialog, setDialog] = useState<Dialog | null>(null)
  const lastPlayed = useRef<KanaChartCell>(null)
  /** The tap that may still open its dialog once it is counted. */
  const latestTap = useRef<object>(null)

  const vibrate = (key: string) => haptics.capture().emit('action', `kana-${key}`)

  function sound(cell: KanaChartCell): void {
    lastPlayed.current = cell
    speech.play({ kana: cell.hiragana, context: `kana-chart/${cell.hiragana}` })
  }

  function closeDialog(): void {
    // Clearing the token also drops a dialog that is still waiting for its click to be stored.
    latestTap.current = null
    setDialog(null)
  }

  const actions = useStableActions({
    onCell(cell: KanaChartCell) {
      if (cell.hiragana === '' || !preferences.ready) return
      // A fresh object is unequal to every other one, so two quick taps on the same kana stay
      // apart and only the later one can open the dialog.
      const tap = (latestTap.current = {})
      vibrate(cell.hiragana)
      sound(cell)
      preferences.changeAsync({ kind: 'click', kana: cell.hiragana }).then(
        (stored) => {
          if (latestTap.current !== tap || !opensKanaStrokes(cell.group, stored)) return
          setDialog({ cell, script: 'hiragana', replay: 0 })
        },
        () => {}, // the preferences' error says so
      )
    },
    onTab(group: KanaGroupId) {
      setTab(group)
      closeDialog()
    },
    onKatakana(value: boolean) {
      vibrate('katakana')
      preferences.change({ kind: 'katakana', value })
    },
    onReplayAudio() {
      if (dialog) sound(dialog.cell)
    },
    onSwitchStroke() {
      vibrate('stroke-switch')
      // The updater leaves null as null, so a switch that comes after closing doesn't bring the
      // dialog back.
      setDialog(
        (now) => now && { ...now, script: now.script === 'hiragana' ? 'katakana' : 'hiragana' },
      )
    },
    onReplayStroke() {
      vibrate('stroke-replay')
      // The character stays the same, but the count goes from 0 to 1, so `detail` is rebuilt with
      // a new replay number.
      setDialog((now) => now && { ...now, replay: now.replay + 1 })
    },
    onCloseDetail() {
      speech.stop()
      closeDialog()
    },
    onClose() {
      latestTap.current = null
      speech.stop()
      onClose()
    },
    onRetry() {
      // The preferences' error goes first, in step with `errorKind` and `error` below. Otherwise
      // the last kana that was played is played again.
      if (preferences.error) preferences.retry()
      else if (lastPlayed.current) sound(lastPlayed.current)
    },
  })

  const detail = useMemo(() => {
    if (!dialog) return null
    const { cell, script, replay } = dialog
    return { cell, replay, character: cell[script], image: kanaStrokeImage(cell[script]) }
  }, [dialog])

  return {
    ...actions,
    groups: kanaChartGroups,
    tab,
    detail,
    preferences: preferences.value,
    ready: preferences.ready,
    loading: preferences.loading,
    errorKind: preferences.error ? 'preferences' : 'audio',
    error: preferences.error ?? speech.error,
  }
}
