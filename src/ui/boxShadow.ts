import { fadeColor } from './theme/themeValue'

type ShadowTokens = {
  shadowOffset: { width: number; height: number }
  shadowRadius: number
  shadowOpacity: number
}

/** A shadow of the design tokens, in the one form that phones and browsers both draw. */
export function boxShadow(color: string, tokens: ShadowTokens): string {
  const { shadowOffset, shadowRadius, shadowOpacity } = tokens
  const ink = fadeColor(color, shadowOpacity)
  return `${shadowOffset.width}px ${shadowOffset.height}px ${shadowRadius}px ${ink}`
}
