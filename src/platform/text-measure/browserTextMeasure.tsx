import { Text, View } from 'react-native'
import type { PlainTextLayout, PlainTextProps, SelectableTextProps, TextMeasure } from './contract'
import { cssColor } from './cssColor'
import { layOutPlainText } from './plainTextLines'

type WidthMeasure = (layout: PlainTextLayout) => (text: string) => number

/** Draws the very lines that were measured, whatever measures them. */
export function createTextMeasure(widthMeasure: WidthMeasure): TextMeasure {
  const lay = (layout: PlainTextLayout) => layOutPlainText(layout, widthMeasure(layout))

  function PlainText({ layout, textColor, ...view }: PlainTextProps) {
    const toPoints = (pixels: number) => pixels / layout.density
    const style = {
      color: textColor === undefined ? undefined : cssColor(textColor),
      ...cssFace(layout.fontFamily),
      fontSize: toPoints(layout.fontSize),
      lineHeight: toPoints(layout.lineHeight),
      textAlign: 'center',
      whiteSpace: 'pre',
    }
    return (
      <View {...view}>
        {lay(layout).lines.map((line, index) => (
          <Text key={index} style={style as object}>
            {line.text}
          </Text>
        ))}
      </View>
    )
  }

  return {
    available: true,
    measurePlainText: (layout) => lay(layout).box,
    NativePlainText: PlainText,
    NativeSelectableText: SelectableText,
  }
}

function SelectableText(props: SelectableTextProps) {
  const { paragraphs, enabled, fontNames, maxWidth, onSize, style } = props
  const face = (isBold: boolean) => cssFace(isBold ? fontNames.bold : fontNames.regular)
  return (
    <View
      testID="selectable-text"
      style={[
        { maxWidth, alignSelf: 'flex-start', pointerEvents: enabled ? 'auto' : 'none' },
        style,
      ]}
      onLayout={({ nativeEvent: { layout } }) =>
        onSize({ nativeEvent: { width: layout.width, height: layout.height } })
      }
    >
      <style>
        {`[data-testid="selectable-text"] ::selection { background: ${cssColor(props.selectionColor)} }`}
      </style>
      {paragraphs.map((paragraph, index) => {
        const indent = paragraph.indent ?? 0
        const hanging = indent - (paragraph.firstIndent ?? indent)
        const paragraphStyle = {
          color: cssColor(props.textColor),
          ...face(paragraph.bold),
          fontSize: paragraph.fontSize,
          lineHeight: paragraph.lineHeight,
          marginTop: paragraph.spaceBefore,
          paddingLeft: indent,
          textIndent: `${-hanging}px`,
          tabSize: `${hanging}px`, // the tab after a list marker leads to the text's own edge
          whiteSpace: 'pre-wrap',
        }
        return (
          <Text key={index} selectable={enabled} style={paragraphStyle as object}>
            {paragraph.runs.map((run, position) => (
              <Text
                key={position}
                style={
                  {
                    ...face(paragraph.bold || run.bold === true),
                    backgroundColor: run.code ? cssColor(props.codeColor) : undefined,
                  } as object
                }
              >
                {run.text}
              </Text>
            ))}
          </Text>
        )
      })}
    </View>
  )
}

/** The face, and for what it lacks the Japanese and Chinese faces of the page, as heavy as it is. */
export const cssFace = (name: string) => ({
  fontFamily: `"${name}", var(--han-faces, sans-serif)`,
  fontWeight: /_(\d{3})/.exec(name)?.[1] ?? (/bold/i.test(name) ? '700' : '400'),
})
