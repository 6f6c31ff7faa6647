import { requireNativeView, requireOptionalNativeModule } from 'expo'
import type {
  PlainTextLayout,
  PlainTextMeasurement,
  PlainTextProps,
  SelectableTextProps,
  TextMeasure,
} from './contract'
import { phoneTextMeasure } from './phone/phoneTextMeasure'

type TextModule = { measurePlainText(layout: PlainTextLayout): PlainTextMeasurement }

const linked = requireOptionalNativeModule<TextModule>('PeltoText')

export const textMeasure: TextMeasure = linked
  ? {
      measurePlainText: (layout) => linked.measurePlainText(layout),
      NativePlainText: requireNativeView<PlainTextProps>('PeltoText', 'PlainTextView'),
      NativeSelectableText: requireNativeView<SelectableTextProps>(
        'PeltoText',
        'SelectableTextView',
      ),
    }
  : phoneTextMeasure
