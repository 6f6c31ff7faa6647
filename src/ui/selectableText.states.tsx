/*
 * Shows the native selectable text in the gallery with a sample answer: a heading, a sentence with
 * a bold word and two list items, in mixed scripts. The native view reports its height, which is
 * then set on the View around it.
 */
import { useState } from 'react'
import { processColor, View } from 'react-native'
import type { ColorValue } from 'react-native'
import { textMeasure } from '@/platform/text-measure'
import type { SelectableParagraph } from '@/platform/text-measure/contract'
import type { ComponentStates } from './gallery/componentStates'
import { useThemeColor } from './theme/activeTheme'

const body = { fontSize: 16, lineHeight: 24, bold: false, spaceBefore: 8 }
/**
 * With firstIndent at 0 and indent at 20, the marker stands out to the left of the wrapped lines.
 */
const item = { ...body, indent: 20, firstIndent: 0 }
const PARAGRAPHS: readonly SelectableParagraph[] = [
  { ...body, fontSize: 20, lineHeight: 28, bold: true, runs: [{ text: '「は」 and 「が」' }] },
  {
    ...body,
    runs: [{ text: 'The first names the ' }, { text: 'topic', bold: true }, { text: '.' }],
  },
  {
    ...item,
    runs: [
      { text: '•\tA list item that takes more than one line on every phone: ' },
      { text: 'は', code: true },
    ],
  },
  { ...item, runs: [{ text: '2.\t私は学生です。' }] },
]

function Answer() {
  // The native view is given colours as numbers, not as strings. Number() also covers the null
  // that processColor can return, which becomes 0.
  const colorNumber = (color: ColorValue) => Number(processColor(color))
  // Undefined until the first onSize, so the View has no fixed height before that.
  const [height, setHeight] = useState<number>()
  return (
    <View style={{ height }}>
      <textMeasure.NativeSelectableText
        paragraphs={PARAGRAPHS}
        enabled
        textColor={colorNumber(useThemeColor('ink'))}
        codeColor={colorNumber(useThemeColor('rule'))}
        selectionColor={colorNumber(useThemeColor('focus'))}
        fontNames={{ regular: 'Inter-Regular', bold: 'Inter-Bold' }}
        maxWidth={280}
        onSize={({ nativeEvent }) => setHeight(nativeEvent.height)}
      />
    </View>
  )
}

/**
 * Answer is rendered as an element and not called, because it uses hooks.
 */
export const selectableTextStates: ComponentStates = {
  name: 'SelectableText',
  states: { 'an answer': () => <Answer /> },
}
