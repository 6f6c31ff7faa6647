import { Text, View } from 'react-native'
import type { TextStyle } from 'react-native'
import type { PlainTextLayout, PlainTextProps, SelectableTextProps, TextMeasure } from './contract'
import { cssColor } from './cssColor'
import { layOutPlainText } from './plainTextLines'
import { SelectableText } from './SelectableText'

type TextTools = {
  widthMeasure: (layout: PlainTextLayout) => (text: string) => number
  /** How the platform's texts ask for a face by its name. */
  faceStyle: (name: string) => TextStyle
}

/** Draws the very lines that were measured, whatever measures them. */
export function createTextMeasure({ widthMeasure, faceStyle }: TextTools): TextMeasure {
  const lay = (layout: PlainTextLayout) => layOutPlainText(layout, widthMeasure(layout))

  function PlainText({ layout, textColor, ...view }: PlainTextProps) {
    const toPoints = (pixels: number) => pixels / layout.density
    const fontSize = toPoints(layout.fontSize)
    const style: TextStyle = {
      color: textColor === undefined ? undefined : cssColor(textColor),
      ...faceStyle(layout.fontFamily),
      fontSize,
      lineHeight: toPoints(layout.lineHeight),
      textAlign: 'center',
    }
    return (
      <View {...view}>
        {/* Letters stand closer or wider together, so that a line may be longer than it was measured. */}
        <View style={{ marginHorizontal: -fontSize }}>
          {lay(layout).lines.map((line, index) => (
            <Text key={index} allowFontScaling={false} numberOfLines={1} style={style}>
              {line.text}
            </Text>
          ))}
        </View>
      </View>
    )
  }

  return {
    measurePlainText: (layout) => lay(layout).box,
    NativePlainText: PlainText,
    NativeSelectableText: (props: SelectableTextProps) => (
      <SelectableText {...props} faceStyle={faceStyle} />
    ),
  }
}
