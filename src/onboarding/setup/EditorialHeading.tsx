import { cn } from '@/ui/classNames'
import { Text } from '@/ui/Text'

/** For the accented English word of a heading. */
export const EDITORIAL_SERIF_FONT = 'serif'

export type EditorialHeadingProps = {
  prefix: string
  accent: string
  suffix?: string
  locale: string
  size?: keyof typeof SIZES
  align?: 'left' | 'center'
}

const SIZES = {
  title: { lines: 1, letterSpacing: -0.4 },
  heading: { lines: 2, letterSpacing: -0.6 },
}
const ACCENT = { letterSpacing: -0.2 }
// The serif is the system's own, so its weight is a number where ours are faces.
const SERIF = { fontFamily: EDITORIAL_SERIF_FONT, fontStyle: 'italic', fontWeight: '700' } as const

export function EditorialHeading({
  prefix,
  accent,
  suffix = '',
  locale,
  size = 'title',
  align = 'left',
}: EditorialHeadingProps) {
  const { lines, letterSpacing } = SIZES[size]
  return (
    <Text
      role="heading"
      typography={size}
      weight="bold"
      numberOfLines={lines}
      className={cn(align === 'left' ? 'flex-1' : 'text-center')}
      style={{ letterSpacing }}
    >
      {prefix}
      <Text
        typography={size}
        weight="bold"
        className="text-action"
        style={[ACCENT, locale === 'en' && SERIF]}
      >
        {accent}
      </Text>
      {suffix}
    </Text>
  )
}
