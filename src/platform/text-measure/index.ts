import { requireNativeModule, requireNativeView, requireOptionalNativeModule } from 'expo'
import type {
  PlainTextProps,
  PlainTextLayout,
  PlainTextMeasurement,
  SelectableTextProps,
  TextMeasure,
} from './contract'

type TextModule = { measurePlainText(layout: PlainTextLayout): PlainTextMeasurement }

export const textMeasure: TextMeasure = {
  available: requireOptionalNativeModule('PeltoText') !== null,
  measurePlainText: (layout) =>
    requireNativeModule<TextModule>('PeltoText').measurePlainText(layout),
  NativePlainText: requireNativeView<PlainTextProps>('PeltoText', 'PlainTextView'),
  NativeSelectableText: requireNativeView<SelectableTextProps>('PeltoText', 'SelectableTextView'),
}
