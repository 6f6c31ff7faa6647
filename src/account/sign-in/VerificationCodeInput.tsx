import { useState, type Ref } from 'react'
import { PixelRatio, TextInput, View, type TextInputInstance } from 'react-native'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'
import { authenticationStyles, underline } from './authenticationStyles'
import { CODE_LENGTH, codeCellGeometry } from './codeCellGeometry'

type Props = {
  value: string
  disabled: boolean
  error: boolean
  label: string
  /** Gets the field's text as it is: keeping only digits is the caller's business. */
  onChange: (text: string) => void
  inputRef?: Ref<TextInputInstance>
}

/** Six cells that show what is typed into one field over them. */
export function VerificationCodeInput({
  value,
  disabled,
  error,
  label,
  onChange,
  inputRef,
}: Props) {
  const [width, setWidth] = useState(0)
  const [focused, setFocused] = useState(false)
  const cellWidth = Math.max(0, codeCellGeometry(width, 0, PixelRatio.get()).right)
  return (
    <View
      className={authenticationStyles.codeRow}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      {Array.from({ length: CODE_LENGTH }, (_, index) => (
        <View
          key={index}
          aria-hidden
          className={cn(authenticationStyles.codeCell, underline(error))}
          style={{ width: cellWidth }}
        >
          {value[index] ? (
            <Text typography="title" weight="bold">
              {value[index]}
            </Text>
          ) : (
            focused && index === value.length && <View className="h-5 w-0.5 bg-action" />
          )}
        </View>
      ))}
      <TextInput
        ref={inputRef}
        value={value}
        onChangeText={onChange}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        editable={!disabled}
        autoFocus
        caretHidden
        inputMode="numeric"
        autoComplete="one-time-code"
        textContentType="oneTimeCode"
        aria-label={label}
        aria-invalid={error}
        // On phones, what can't be seen at all can't be touched either. In a browser it can, and the
        // ring around the focused field would still show.
        className="absolute inset-0 opacity-[0.02] web:opacity-0"
      />
    </View>
  )
}
