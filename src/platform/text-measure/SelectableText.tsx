import { Text, View } from 'react-native'
import type { TextStyle } from 'react-native'
import type { SelectableParagraph, SelectableTextProps } from './contract'
import { cssColor } from './cssColor'

type Look = SelectableTextProps & { faceStyle: (name: string) => TextStyle }

/** Each paragraph is a text of its own: a selection ends where its paragraph does. */
export function SelectableText({ paragraphs, ...look }: Look) {
  const { enabled, maxWidth, onSize, style } = look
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
      {paragraphs.map((paragraph, index) => (
        <Paragraph key={index} {...{ paragraph, look }} />
      ))}
    </View>
  )
}

type ParagraphProps = { paragraph: SelectableParagraph; look: Omit<Look, 'paragraphs'> }

function Paragraph({ paragraph, look }: ParagraphProps) {
  const { fontSize, lineHeight, spaceBefore, indent = 0, firstIndent = indent } = paragraph
  const { enabled, textColor, codeColor, selectionColor, fontNames, faceStyle } = look
  const face = (isBold: boolean) => faceStyle(isBold ? fontNames.bold : fontNames.regular)
  const style = { color: cssColor(textColor), ...face(paragraph.bold), fontSize, lineHeight }
  // The marker of a list item hangs in front of its text, which begins after the tab.
  const [first, ...others] = paragraph.runs
  const [, marker = '', text = first?.text ?? ''] =
    /^([^\t]*)\t(.*)$/s.exec(first?.text ?? '') ?? []
  const runs = first ? [{ ...first, text }, ...others] : []
  return (
    <View style={{ marginTop: spaceBefore, paddingLeft: indent }}>
      {marker !== '' && (
        <Text style={[style, { position: 'absolute', left: firstIndent }]}>{marker}</Text>
      )}
      <Text selectable={enabled} selectionColor={cssColor(selectionColor)} style={style}>
        {runs.map((run, index) => (
          <Text
            key={index}
            style={[
              face(paragraph.bold || run.bold === true),
              run.code && { backgroundColor: cssColor(codeColor) },
            ]}
          >
            {run.text}
          </Text>
        ))}
      </Text>
    </View>
  )
}
