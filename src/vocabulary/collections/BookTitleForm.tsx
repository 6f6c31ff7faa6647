/*
 * Renders a one-field form for a collection's title, used both to create and to rename. The typed
 * text is kept through useUnfinished, and the save button and the keyboard's done key run the same
 * confirm, which hands the trimmed title to onSubmit. Writing, failing and closing are the
 * parent's part: it reports them back through busy and error.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { focus } from '@/platform/focus'
import { cn } from '@/ui/classNames'
import { RAISED } from '@/ui/Control'
import { Hairline } from '@/ui/Hairline'
import { Input } from '@/ui/Input'
import { InlineNotice } from '@/ui/notices/notices'
import { Text } from '@/ui/Text'
import { bookSelectionMetrics } from './bookLists'
import { CallToAction } from './CallToAction'

type BookTitleFormProps = {
  /**
   * The title of the collection to rename. Without it the form makes a new one, whose title is
   * optional.
   */
  currentTitle?: string
  busy: boolean
  error?: string | null
  onSubmit: (trimmedTitle: string) => void
}

/**
 * The input's limit and the counter below it both read this, so they can't disagree.
 */
const MAX_TITLE_LENGTH = 50

export function BookTitleForm({ currentTitle, busy, error, onSubmit }: BookTitleFormProps) {
  // Renaming "Pets" uses the key `collection-title:Pets` and a new collection uses
  // `collection-title:`, so a draft for one isn't offered for the other.
  const [title, setTitle] = useUnfinished(
    `collection-title:${currentTitle ?? ''}`,
    () => currentTitle ?? '',
  )
  useEffect(() => focus.noteOpening(), [])
  // Blank text blocks a rename but not a creation: three spaces trim to '', which disables the
  // form for "Pets" but is passed on as '' for a new collection.
  const disabled = busy || (currentTitle !== undefined && title.trim() === '')
  const confirm = () => {
    // The keyboard's done key gets here without going through the disabled button, so the
    // condition is tested again.
    if (!disabled) onSubmit(title.trim())
  }
  return (
    <View className="gap-4 p-page">
      <View
        className={cn('gap-2 p-4', RAISED)}
        style={{ borderRadius: bookSelectionMetrics.cardRadius }}
      >
        <Text typography="caption" weight="semibold" className="text-ink-tertiary">
          {t('词集名称')}
        </Text>
        <Input
          variant="plain"
          aria-label={t('词集名称')}
          placeholder={t('新词集')}
          value={title}
          onChangeText={setTitle}
          maxLength={MAX_TITLE_LENGTH}
          autoFocus
          editable={!busy}
          returnKeyType="done"
          onSubmitEditing={confirm}
          className="h-10 p-0 text-ui-title"
        />
        <Hairline />
        <Text
          typography="caption"
          className="text-right tabular-nums text-ink-tertiary"
        >{`${title.length} / ${MAX_TITLE_LENGTH}`}</Text>
      </View>
      {error ? <InlineNotice>{error}</InlineNotice> : null}
      <CallToAction
        label={busy ? t('正在保存…') : t('保存')}
        disabled={disabled}
        onPress={confirm}
      />
    </View>
  )
}
