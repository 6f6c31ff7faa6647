/*
 * Builds the inside of a status notice in one of two ways. With a kind it is a StatusNotice with
 * an icon. Without one, the label is first fitted to the window, once its font is ready, and then
 * drawn in a box computed from that measurement. Measuring works in pixels and drawing in points,
 * so sizes are converted in between.
 */
import { useEffect, useState, type ReactElement } from 'react'
import { Dimensions, processColor, StyleSheet, View } from 'react-native'
import { fonts } from '@/platform/fonts'
import { textMeasure } from '@/platform/text-measure'
import type { BrandIconName } from '@/ui/BrandIcon'
import { StatusNotice } from '@/ui/notices/notices'
import { useActiveTheme, useThemeColor } from '@/ui/theme/activeTheme'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useAnnouncement } from '@/ui/useAnnouncement'
import { fitStatusText, type FittedStatusText } from './fitStatusText'
import { RoundedGradientShadow } from './RoundedGradientShadow'

const { networkNotice } = nativeVisualTokens
const ICONS: Record<string, BrandIconName> = {
  connection: 'status.online',
  pending: 'status.sync-pending',
}

/** What a notice looks like. */
export function statusBody(label: string, kind?: string): ReactElement {
  if (kind !== undefined) {
    // A kind without an entry in ICONS still gets a notice, with the warning icon.
    return <StatusNotice className="w-full" label={label} icon={ICONS[kind] ?? 'result.warning'} />
  }
  return <MeasuredStatusBody label={label} />
}

function MeasuredStatusBody({ label }: { label: string }) {
  const [hasFace, setHasFace] = useState(false)
  // The fit depends on the widths of this face, so nothing is measured before the promise
  // resolves. `void` discards the promise, because React takes what an effect returns for its
  // cleanup.
  useEffect(() => void fonts.whenDrawn(networkNotice.fontFamily).then(() => setHasFace(true)), [])
  if (!hasFace) return null
  const body = fitStatusText(label, Dimensions.get('window'), textMeasure.measurePlainText)
  return <PassiveStatusBody body={body} />
}

/** A text in a box that fits it, as wide as it was measured. */
function PassiveStatusBody({ body }: { body: FittedStatusText }) {
  useAnnouncement(body.input.text)
  const theme = useActiveTheme()
  const surface = useThemeColor('status-notice-surface')
  const shadow = useThemeColor('status-notice-shadow')
  const ink = processColor(useThemeColor('status-notice-ink'))
  const { paddingHorizontal, paddingVertical, corner } = networkNotice
  // From pixels to points: a width of 264 at a density of 3 becomes 88. The text view needs
  // exactly this size, or its lines could break elsewhere than measured.
  const text = {
    width: body.measurement.width / body.density,
    height: body.measurement.height / body.density,
  }
  const box = {
    width: text.width + 2 * paddingHorizontal,
    height: text.height + 2 * paddingVertical,
  }
  // The order is the stacking: shadow, surface, text. The text is placed at the padding that was
  // added to the box on both sides.
  return (
    <View style={box}>
      <RoundedGradientShadow
        {...box}
        corner={corner}
        color={shadow}
        geometry={{ ...networkNotice.shadow, alphaByte: networkNotice.shadow.alphaByte[theme] }}
      />
      <View style={[StyleSheet.absoluteFill, { borderRadius: corner, backgroundColor: surface }]} />
      <textMeasure.NativePlainText
        layout={body.input}
        textColor={typeof ink === 'number' ? ink : undefined}
        style={[text, { position: 'absolute', left: paddingHorizontal, top: paddingVertical }]}
        accessible
        aria-live="polite"
        aria-label={body.input.text}
      />
    </View>
  )
}
