/*
 * Draws a filled action button from a text label and passes the press handler and the disabled
 * state on to Control.
 */
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { bookSelectionMetrics } from './bookLists'

type CallToActionProps = {
  label: string
  /**
   * Replaces the visible label for screen readers; without it they get the same text.
   */
  spokenLabel?: string
  disabled?: boolean
  onPress: () => void
}

export function CallToAction({ label, spokenLabel = label, ...control }: CallToActionProps) {
  return (
    <Control
      {...control}
      aria-label={spokenLabel}
      className="min-h-12 items-center justify-center bg-action px-6"
      style={{ borderRadius: bookSelectionMetrics.ctaRadius }}
    >
      <Text typography="label" weight="semibold" className="text-action-foreground">
        {label}
      </Text>
    </Control>
  )
}
