import type { ComponentType } from 'react'
import type { StyleProp, ViewProps, ViewStyle } from 'react-native'

/** A text to lay out. Lengths are device pixels, so that measuring and drawing round alike. */
export type PlainTextLayout = {
  text: string
  /** The name under which the face was loaded. */
  fontFamily: string
  fontSize: number
  lineHeight: number
  minWidth: number
  maxWidth: number
  /** 0 lets the text take what it needs. */
  width: number
  /** Device pixels in a layout point. */
  density: number
}

export type PlainTextMeasurement = {
  width: number
  height: number
  /** One for each line, in reading order. */
  lineWidths: readonly number[]
}

export type PlainTextProps = ViewProps & {
  /** What was measured: the lines break at the same places. */
  layout: PlainTextLayout
  /** A platform colour number; without one the text has the default colour. */
  textColor?: number
}

export type SelectableRun = { text: string; bold?: boolean; code?: boolean }

/** Lengths are layout points. */
export type SelectableParagraph = {
  runs: readonly SelectableRun[]
  fontSize: number
  lineHeight: number
  bold: boolean
  spaceBefore: number
  /** Left of every line but the first. */
  indent?: number
  /** Left of the first line: a list item's marker hangs in front of its text. */
  firstIndent?: number
}

export type SelectableTextProps = {
  paragraphs: readonly SelectableParagraph[]
  enabled: boolean
  textColor: number
  codeColor: number
  selectionColor: number
  fontNames: { regular: string; bold: string }
  maxWidth: number
  onSize: (event: { nativeEvent: { width: number; height: number } }) => void
  style?: StyleProp<ViewStyle>
}

export type TextMeasure = {
  /** Answers at once. A narrower width never gives fewer lines. */
  measurePlainText(layout: PlainTextLayout): PlainTextMeasurement
  NativePlainText: ComponentType<PlainTextProps>
  NativeSelectableText: ComponentType<SelectableTextProps>
}
