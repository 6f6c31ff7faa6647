import { requireNativeModule, requireNativeView } from 'expo'
import type {
  PlainTextProps,
  PlainTextLayout,
  PlainTextMeasurement,
  SelectableTextProps,
  TextMeasure,
} from './contract'

type TextModule = { measurePlainText(layout: PlainTextLayout): PlainTextMeasurement }

export const textMeasure: TextMeasure = {
  // Looked up when it is used: without the module only the notices fail, not the start.
  measurePlainText: (layout) =>
    requireNativeModule<TextModule>('PeltoText').measurePlainText(layout),
  NativePlainText: requireNativeView<PlainTextProps>('PeltoText', 'PlainTextView'),
  NativeSelectableText: requireNativeView<SelectableTextProps>('PeltoText', 'SelectableTextView'),
}
