/*
 * Puts the shared Input into a rounded row with a search icon and, on request, a clear button.
 * Props that aren't picked out by name go on to the input, so the text belongs to the caller, and
 * clearing it is left to onClear.
 */
import type { ComponentRef, Ref } from 'react'
import { View, type TextInput, type TextInputProps } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { IconControl } from '@/ui/Control'
import { Input } from '@/ui/Input'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

type SearchFieldProps = TextInputProps & {
  /**
   * Required here, because the field takes its accessible name from it unless an aria-label is
   * passed.
   */
  placeholder: string
  inputRef?: Ref<ComponentRef<typeof TextInput>>
  /** Given, the field draws a clear button of its own in place of the platform's. */
  onClear?: () => void
  /**
   * Styles the rounded row itself, while containerClassName styles the padded wrapper around it.
   */
  fieldClassName?: string
  containerClassName?: string
}

const { iconSize } = nativeVisualTokens.search

/**
 * The order around the spread matters: the props before it are defaults that a caller can
 * override, while ref, variant and className come after it and are fixed. The clear button depends
 * on a non-empty value prop, so it doesn't show for an input that keeps its own text.
 */
export function SearchField({
  inputRef,
  onClear,
  fieldClassName,
  containerClassName,
  ...input
}: SearchFieldProps) {
  useTranslation()
  return (
    <View className={cn('px-page py-2', containerClassName)}>
      <View
        className={cn(
          'h-search-field flex-row items-center gap-2 rounded-group bg-fill pl-3',
          fieldClassName,
        )}
      >
        <BrandIcon name="vocab.search" size={iconSize} className="text-ink-tertiary" aria-hidden />
        <Input
          aria-label={input.placeholder}
          autoCorrect={false}
          autoCapitalize="none"
          clearButtonMode={onClear ? 'never' : 'while-editing'}
          {...input}
          ref={inputRef}
          variant="plain"
          className="h-full flex-1 p-0 text-ui-body"
        />
        {onClear && Boolean(input.value) && (
          <IconControl
            label={t('清空搜索')}
            icon="nav.close"
            size={iconSize}
            ink="text-ink-secondary"
            onPress={onClear}
          />
        )}
      </View>
    </View>
  )
}
