import { memo } from 'react'
import { StyleSheet } from 'react-native'
import type { StyleProp, TextStyle, ViewStyle } from 'react-native'
import { useResolveClassNames } from 'uniwind'
import { ICONS } from './icons/iconTable'
import type { GlyphProps, GlyphWeight } from './icons/ownGlyphs'
import { useActiveTheme } from './theme/activeTheme'
import { fadeColor, themeColor } from './theme/themeValue'
import type { Theme } from './theme/themeValue'

export type BrandIconName = keyof typeof ICONS
export const BRAND_ICON_NAMES = Object.keys(ICONS) as BrandIconName[]

export type BrandIconProps = Omit<GlyphProps, 'style'> & {
  name: BrandIconName
  size: number
  /** A text colour class colours the icon like text. */
  className?: string
  style?: StyleProp<TextStyle>
}

export const BrandIcon = memo(function BrandIcon({
  name,
  weight,
  color,
  className = '',
  style,
  ...rest
}: BrandIconProps) {
  const [Glyph, ownWeight]: readonly [React.ComponentType<GlyphProps>, GlyphWeight] = ICONS[name]
  const theme = useActiveTheme()
  const classes = className.split(/\s+/).filter(Boolean)
  const colorOf = (name: string) => textColor(name, theme)
  const boxStyle = useResolveClassNames(classes.filter((name) => !colorOf(name)).join(' '))
  const looks = glyphLooks([boxStyle as TextStyle, style])
  return (
    <Glyph
      {...rest}
      weight={weight ?? ownWeight}
      color={color ?? classes.map(colorOf).findLast(Boolean) ?? looks.color ?? colorOf('text-ink')}
      style={looks.style}
    />
  )
})

/** Splits a text's style into what a glyph can use: a colour, and the rest without the text's shadow. */
export function glyphLooks(style: StyleProp<TextStyle>): { color?: string; style?: ViewStyle } {
  const {
    color,
    textShadowColor: _color,
    textShadowOffset: _offset,
    textShadowRadius: _radius,
    ...box
  } = StyleSheet.flatten(style) ?? {}
  return {
    color: typeof color === 'string' ? color : undefined,
    style: Object.keys(box).length > 0 ? (box as ViewStyle) : undefined,
  }
}

/** `text-ink-secondary` or `text-media-foreground/40`, looked up without asking the styling engine. */
function textColor(className: string, theme: Theme): string | undefined {
  const [, name = '', strength] = /^text-([a-z0-9-]+?)(?:\/(\d+))?$/.exec(className) ?? []
  const color = themeColor(name, theme)
  return color && strength ? fadeColor(color, Number(strength) / 100) : color
}
