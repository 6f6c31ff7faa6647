/*
 * Feeds the state from useKanaChart into the chart's window.
 */
import { KanaChartPattern } from './KanaChartPattern'
import { useKanaChart } from './useKanaChart'

export function KanaChartController(props: { onClose: () => void }) {
  return <KanaChartPattern {...useKanaChart(props)} />
}
