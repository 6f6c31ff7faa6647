import inter600 from '@expo-google-fonts/inter/600SemiBold/Inter_600SemiBold.ttf'
import { Asset } from 'expo-asset'
import { File } from 'expo-file-system'
import { Text, View } from 'react-native'
import type { PlainTextLayout, PlainTextProps, TextMeasure } from '../contract'
import { cssColor } from '../cssColor'
import { layOutPlainText } from '../plainTextLines'
import { readAdvanceWidths } from './advanceWidths'

/** Latin letters are about as wide, until the font has been read. */
const USUAL_WIDTH = 0.6
const FIRST_HAN = 0x2e80

/** The one face in which notices are written, copied to where it can be read. */
const face = Asset.fromModule(inter600)
face.downloadAsync().catch(() => {})
let widths: ReturnType<typeof readAdvanceWidths> | undefined

function widthOf(codePoint: number): number {
  if (!widths && face.localUri) widths = readAdvanceWidths(new File(face.localUri).bytesSync())
  const width = widths ? widths(codePoint) : codePoint < FIRST_HAN ? USUAL_WIDTH : undefined
  return width ?? 1 // what the face lacks is Japanese or Chinese, and as wide as high
}

const lay = (layout: PlainTextLayout) =>
  layOutPlainText(
    layout,
    (text) =>
      layout.fontSize *
      Array.from(text).reduce((sum, character) => sum + widthOf(character.codePointAt(0)!), 0),
  )

function PlainText({ layout, textColor, ...view }: PlainTextProps) {
  const style = {
    color: textColor === undefined ? undefined : cssColor(textColor),
    fontFamily: layout.fontFamily,
    fontSize: layout.fontSize / layout.density,
    lineHeight: layout.lineHeight / layout.density,
    textAlign: 'center',
    // Letters that stand closer or wider together change a line by a hundredth, and it must not break.
    marginHorizontal: -layout.fontSize / layout.density,
  } as const
  return (
    <View {...view}>
      {lay(layout).lines.map((line, index) => (
        <Text key={index} allowFontScaling={false} numberOfLines={1} style={style}>
          {line.text}
        </Text>
      ))}
    </View>
  )
}

export const phoneTextMeasure: Omit<TextMeasure, 'NativeSelectableText'> = {
  available: true,
  measurePlainText: (layout) => lay(layout).box,
  NativePlainText: PlainText,
}
