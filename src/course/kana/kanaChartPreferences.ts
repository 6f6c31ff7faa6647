/*
 * Ties the pure functions of kanaPreferences to the device's storage: a setting that restores the
 * record, and an action that decodes an edit and applies it to that record.
 */
import { deviceAction } from '@/lib/actions/deviceActions'
import { deviceSetting } from '@/lib/device/deviceSettings'
import { asRecord } from '@/lib/valueChecks'
import {
  decodeKanaChartEdit,
  DEFAULT_KANA_PREFERENCES,
  editKanaPreferences,
  restoreKanaPreferences,
} from './kanaPreferences'

export const kanaChartPreferences = deviceSetting(
  {
    key: 'kana.chart.preferences',
    defaultValue: DEFAULT_KANA_PREFERENCES,
    // The restoring function takes text, so the value is turned back into text first.
    decode: (value) => restoreKanaPreferences(JSON.stringify(value)),
  },
  'mivelo:kana-chart:v1',
)

/** Builds on what is stored at that moment, so a tap and a switch never overwrite each other. */
export const editKanaChartPreferences = deviceAction({
  key: 'kana.chart.edit',
  version: 1,
  resource: kanaChartPreferences,
  decode: decodeKanaChartEdit,
  reduce(preferences, edit) {
    const value = editKanaPreferences(preferences, edit)
    // The result is taken after the edit, so switching the strokes off reports false.
    return { value, result: { showStrokes: value.showStrokes } }
  },
  result(value) {
    const { showStrokes } = asRecord(value)
    if (typeof showStrokes !== 'boolean') throw new Error('Invalid kana chart result.')
    return { showStrokes }
  },
})
