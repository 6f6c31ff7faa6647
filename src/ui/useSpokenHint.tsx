import { useId } from 'react'
import { Text } from 'react-native'

/**
 * What a screen reader says after a control's name. Browsers drop the phone's property for it, and take
 * a text that stands in the control: draw `hintText` there, which nobody sees.
 */
export function useSpokenHint(hint: string | undefined) {
  const id = useId()
  return {
    hintProps: { accessibilityHint: hint, 'aria-describedby': hint ? id : undefined },
    hintText: hint ? (
      <Text id={id} aria-hidden className="hidden">
        {hint}
      </Text>
    ) : null,
  }
}
