import { useTranslation } from '@/i18n/translator'
import { Text } from '@/ui/Text'

/** Stands for a figure that isn't known. */
export const UNKNOWN_VALUE = '—'

/** A figure with large digits, and small words between them. */
export function MetricValue({ value }: { value: string }) {
  const { language } = useTranslation()
  // Splitting keeps the digits, at the odd places.
  const runs = value.split(/(\d+)/)
  return (
    <Text
      typography="subheading"
      weight="bold"
      language={language}
      numberOfLines={1}
      adjustsFontSizeToFit
      className="shrink leading-metric-value tabular-nums"
    >
      {runs.map((run, place) =>
        place % 2 ? (
          run
        ) : (
          <Text key={place} typography="detail" className="leading-metric-value text-ink-secondary">
            {run}
          </Text>
        ),
      )}
    </Text>
  )
}
