/*
 * Sets a heading in one Text with an accented middle part nested inside, so that the three pieces
 * wrap as one line of text. The locale chooses the font of the accent only; the words must already
 * be in the right language.
 */
import { editorialAccent } from '@/onboarding/shared/editorialFont'
import { Text } from '@/ui/Text'

export type EditorialHeadingProps = {
  prefix: string
  accent: string
  suffix?: string
  locale: string
  size?: keyof typeof SIZES
  align?: 'left' | 'center'
}

/**
 * A title is cut off after one line, a heading after two.
 */
const SIZES = {
  title: { lines: 1, letterSpacing: -0.4 },
  heading: { lines: 2, letterSpacing: -0.6 },
}
const ACCENT = { letterSpacing: -0.2 }
// The serif is the system's own, so its weight is a number where ours are faces.
const BOLD_SERIF = { fontWeight: '700' } as const

export function EditorialHeading({
  prefix,
  accent,
  suffix = '',
  locale,
  size = 'title',
  align = 'left',
}: EditorialHeadingProps) {
  const { lines, letterSpacing } = SIZES[size]
  // May be empty for a locale, in which case the accent keeps the font of the heading and the
  // numeric weight is left out too.
  const serif = editorialAccent(locale)
  return (
    <Text
      role="heading"
      typography={size}
      weight="bold"
      numberOfLines={lines}
      className={align === 'left' ? 'flex-1' : 'text-center'}
      style={{ letterSpacing }}
    >
      {prefix}
      <Text
        typography={size}
        weight="bold"
        className="text-action"
        style={[ACCENT, serif, serif && BOLD_SERIF]}
      >
        {accent}
      </Text>
      {suffix}
    </Text>
  )
}
