/*
 * Draws the flag for a language code on a 48 by 36 canvas. The drawings fill that canvas to its
 * corners; a clip path rounds them off, and the border goes on last to cover the cut edge. A code
 * with no drawing shows just the border.
 */
import Svg, { Circle, ClipPath, Defs, G, Path, Rect } from 'react-native-svg'
import { line, usePalette } from '@/onboarding/shared/drawing'
import type { Drawings } from '@/onboarding/shared/drawing'

/**
 * Serves as both clip and border; its inset of 1 leaves room for the outer half of the stroke.
 */
const FRAME = { x: 1, y: 1, width: 46, height: 34, rx: 8 }
const TRIGRAMS =
  'M7.5 10.5 L10.5 6 M10.3 12.4 L13.3 7.9 M40.5 10.5 L37.5 6 M37.7 12.4 L34.7 7.9 M7.5 25.5 L10.5 30 M10.3 23.6 L13.3 28.1 M40.5 25.5 L37.5 30 M37.7 23.6 L34.7 28.1'

const FLAGS: Drawings = {
  ja: (color) => (
    <>
      <Rect width={48} height={36} fill={color('canvas')} />
      <Circle cx={24} cy={18} r={9.5} fill={color('onboarding-flag-red')} />
    </>
  ),
  // Both halves share the same S-shaped inner edge and differ only in the direction of the outer
  // arc, so they meet without a gap.
  ko: (color) => (
    <>
      <Rect width={48} height={36} fill={color('canvas')} />
      <Path
        d="M24 10 A8 8 0 0 1 24 26 A4 4 0 0 1 24 18 A4 4 0 0 0 24 10 Z"
        fill={color('onboarding-flag-red')}
      />
      <Path
        d="M24 10 A8 8 0 0 0 24 26 A4 4 0 0 1 24 18 A4 4 0 0 0 24 10 Z"
        fill={color('onboarding-flag-blue')}
      />
      <Path d={TRIGRAMS} {...line(color('ink'), 1.8)} strokeOpacity={0.65} />
    </>
  ),
  es: (color) => (
    <>
      <Path d="M0 0 H48 V9 H0 Z M0 27 H48 V36 H0 Z" fill={color('onboarding-flag-red')} />
      <Rect y={9} width={48} height={18} fill={color('onboarding-flag-yellow')} />
      <Rect x={11} y={13} width={6} height={10} rx={2.5} fill={color('onboarding-flag-amber')} />
    </>
  ),
}

type Props = { lang: string; locked?: boolean; size?: number }

export function LanguageFlag({ lang, locked = false, size = 42 }: Props) {
  const color = usePalette()
  // Flags with the same id have the same clip, so repeating one on a screen does no harm.
  const clip = `flag-${lang}-${locked ? 'l' : 'a'}`
  return (
    <Svg aria-hidden viewBox="0 0 48 36" width={size} height={Math.round(size * 0.74)}>
      <Defs>
        <ClipPath id={clip}>
          <Rect {...FRAME} />
        </ClipPath>
      </Defs>
      <G clipPath={`url(#${clip})`} fillOpacity={locked ? 0.55 : 1}>
        {FLAGS[lang]?.(color)}
      </G>
      <Rect {...FRAME} {...line(color('rule'), 2)} />
    </Svg>
  )
}
