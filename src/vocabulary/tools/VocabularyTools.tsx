/*
 * Draws one bottom sheet entirely from props and reports every press through callbacks; it keeps
 * no state of its own. The body stacks description, error notice and filter chips, then a skeleton
 * while loading, or the action rows when there are neither filters nor loading. A footer appears
 * only when one is given, and takes its reset button from the filters. The caller decides what a
 * press means and when `open` changes.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { AppButton } from '@/ui/AppButton'
import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { Chip } from '@/ui/Chip'
import { cn } from '@/ui/classNames'
import { InlineNotice } from '@/ui/notices/notices'
import { BottomSheet } from '@/ui/bottom-sheet/BottomSheet'
import { Control, IconControl } from '@/ui/Control'
import { SheetHandle } from '@/ui/SheetHandle'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { joinParts } from '../controls/joinParts'

export type VocabularyToolsAction = {
  id: string
  label: string
  /** Under the label, or at the row's end. */
  detail?: string
  /**
   * Only moves `detail` to the end of the row; without a `detail` there is nothing to move.
   */
  detailTrailing?: boolean
  /**
   * Leads the row. On a row that isn't a checkbox it also brings the arrow at the end, so a button
   * without an icon has neither.
   */
  icon?: BrandIconName
  /** Given, on or off, it makes the row a checkbox. */
  selected?: boolean
  disabled?: boolean
  /**
   * Reduces the row to its label as plain text: `detail`, `icon`, `selected` and `onPress` are
   * then ignored.
   */
  readOnly?: boolean
  onPress?: () => void
}

type Filters = {
  sources: readonly { id: string; title: string }[]
  /**
   * Null stands for all sources and selects the first chip.
   */
  source: string | null
  due: boolean
  onSource: (id: string | null) => void
  onDue: (due: boolean) => void
  /**
   * Used by the footer's reset button, not by the chips, so it needs a `footer` to be reachable.
   */
  onReset: () => void
}

export type VocabularyToolsProps = {
  open: boolean
  /** Japanese, and stands before the title. */
  word?: string
  title?: string
  description?: string
  /**
   * Drawn only when `filters` is absent and `loading` is false.
   */
  actions: readonly VocabularyToolsAction[]
  /** Shown in place of the actions. */
  filters?: Filters
  footer?: { label: string; hint?: string; disabled?: boolean; onPress: () => void }
  /** Disables everything in the sheet, and keeps it open. */
  busy?: boolean
  /**
   * Puts a skeleton in place of the actions. An error notice and filters stay visible beside it.
   */
  loading?: boolean
  /**
   * Null, undefined and an empty string all draw no notice.
   */
  error?: string | null
  onClose: () => void
  /**
   * Handed to the sheet as it is, unlike `onClose`, which is held back while busy.
   */
  onClosed: () => void
  /**
   * Given, it adds the back arrow to the header. Without it the sheet's own back request falls to
   * `onClose`.
   */
  onBack?: () => void
  /**
   * Becomes the button inside the error notice, so it has no effect without an `error`.
   */
  onRetry?: () => void
}

const MAX_HEIGHT_RATIO = 0.8
const { iconSize, collectionSelection } = nativeVisualTokens

export function VocabularyTools(props: VocabularyToolsProps) {
  useTranslation()
  const {
    word,
    title,
    description,
    filters,
    footer,
    busy = false,
    loading = false,
    error,
    onBack,
    onClose,
    onRetry,
  } = props
  // Wraps the sheet's own close and back requests, which have no disabled state as the header
  // buttons do. With `busy` true the wrapped call does nothing; otherwise it runs the action.
  const unlessBusy = (action: () => void) => () => (busy ? undefined : action())
  return (
    <BottomSheet
      label={joinParts([word, title])}
      testID="vocabulary-tools"
      maxHeightRatio={MAX_HEIGHT_RATIO}
      isOpen={props.open}
      draggable={!busy}
      onRequestClose={unlessBusy(onClose)}
      onBack={unlessBusy(onBack ?? onClose)}
      onClosed={props.onClosed}
      footer={
        footer && (
          <Footer {...footer} disabled={busy || footer.disabled} onReset={filters?.onReset} />
        )
      }
    >
      <SheetHandle className="mt-2.5" />
      <View className={cn('flex-row items-center py-1 pr-2', onBack ? 'pl-2' : 'pl-5')}>
        {onBack && (
          <IconControl label={t('返回')} icon="nav.chevron-left" disabled={busy} onPress={onBack} />
        )}
        <Text role="heading" typography="title" weight="bold" numberOfLines={2} className="flex-1">
          {word && (
            <Text typography="title" weight="bold" language="ja">
              {word}
            </Text>
          )}
          {word && title && ' · '}
          {title}
        </Text>
        <IconControl
          label={t('关闭')}
          icon="nav.close"
          ink="text-ink-secondary"
          disabled={busy}
          onPress={onClose}
        />
      </View>
      <View className="gap-3 px-5 pb-5">
        {description !== undefined && (
          <Text typography="body" className="text-ink-secondary">
            {description}
          </Text>
        )}
        {error ? (
          <InlineNotice action={onRetry && { label: t('重试'), disabled: busy, onPress: onRetry }}>
            {error}
          </InlineNotice>
        ) : null}
        {filters && <FilterSections {...filters} />}
        {loading && (
          <View
            accessible
            role="progressbar"
            aria-busy
            aria-label={t('加载中…')}
            className="gap-7 py-4"
          >
            {['w-2/3', 'w-1/2', 'w-3/5'].map((width) => (
              <Skeleton key={width} className={cn('h-5', width)} />
            ))}
          </View>
        )}
        {!loading && !filters && (
          <View>
            {props.actions.map((action) => (
              <ActionRow key={action.id} {...action} disabled={busy || action.disabled} />
            ))}
          </View>
        )}
      </View>
    </BottomSheet>
  )
}

/**
 * Draws one of three rows: plain text when read-only, a checkbox when `selected` is given, else a
 * button. `disabled` already includes the sheet's `busy`, merged in by the caller.
 */
function ActionRow({
  label,
  detail,
  detailTrailing,
  icon,
  selected,
  readOnly,
  disabled,
  onPress,
}: VocabularyToolsAction) {
  // Returns before `Control`, so the row can't be pressed and has no button role.
  if (readOnly)
    return (
      <Text typography="label" className="py-3 text-ink-secondary">
        {label}
      </Text>
    )
  // Compares with undefined because false is meaningful: `selected: false` gives an unticked
  // checkbox, while a missing `selected` gives a button. A plain truth test would turn each
  // unticked row into a button.
  const isCheckbox = selected !== undefined
  return (
    <Control
      role={isCheckbox ? 'checkbox' : 'button'}
      aria-label={label}
      aria-checked={selected}
      disabled={disabled}
      onPress={onPress}
      className="min-h-13 flex-row items-center gap-3 py-2"
    >
      {icon && (
        <BrandIcon name={icon} size={iconSize.ui} className="text-ink-secondary" aria-hidden />
      )}
      <View
        className={cn('flex-1', detailTrailing && 'flex-row items-center justify-between gap-3')}
      >
        <Text typography="label" weight="medium" className="shrink">
          {label}
        </Text>
        {detail !== undefined && (
          <Text typography="caption" className="text-ink-tertiary">
            {detail}
          </Text>
        )}
      </View>
      {isCheckbox ? (
        <View
          className={cn(
            'size-5.5 items-center justify-center rounded-tag',
            selected ? 'bg-learning' : 'border-[1.5px] border-ink-quaternary',
          )}
        >
          {selected && (
            <BrandIcon
              name="state.check"
              size={collectionSelection.checkIcon}
              weight="bold"
              className="text-canvas"
              aria-hidden
            />
          )}
        </View>
      ) : (
        icon && (
          <BrandIcon
            name="action.next"
            size={iconSize.micro}
            className="text-ink-quaternary"
            aria-hidden
          />
        )
      )}
    </Control>
  )
}

/**
 * Shows the current choice and reports a new one, without storing it. With `source` 'n5' the chip
 * whose id is 'n5' is selected and the "all" chip is not; pressing "all" reports null. The two
 * review chips are the two values of the single `due` flag, so exactly one of them is selected.
 */
function FilterSections({ sources, source, due, onSource, onDue }: Filters) {
  return (
    <>
      <ChipSection title={t('词集来源')}>
        <Chip label={t('全部来源')} selected={source === null} onPress={() => onSource(null)} />
        {sources.map(({ id, title }) => (
          <Chip key={id} label={title} selected={id === source} onPress={() => onSource(id)} />
        ))}
      </ChipSection>
      <ChipSection title={t('复习范围')}>
        <Chip label={t('不限')} selected={!due} onPress={() => onDue(false)} />
        <Chip label={t('只看待复习')} selected={due} onPress={() => onDue(true)} />
      </ChipSection>
    </>
  )
}

/**
 * The title serves twice: as visible caption and as the accessible name of the group around the
 * chips.
 */
const ChipSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <View role="group" aria-label={title} className="gap-1">
    <Text typography="caption" weight="semibold" className="text-ink-tertiary">
      {title}
    </Text>
    <View className="flex-row flex-wrap gap-x-2">{children}</View>
  </View>
)

/**
 * The hint's text element is rendered even without a hint: its `flex-1` fills the middle and keeps
 * the main button at the end of the row. It is also the live region, so a hint that changes later
 * is announced politely.
 */
function Footer({
  label,
  hint,
  disabled,
  onPress,
  onReset,
}: NonNullable<VocabularyToolsProps['footer']> & { onReset?: () => void }) {
  return (
    <View className="flex-row items-center border-t-[0.5px] border-rule p-2">
      {onReset && (
        <AppButton variant="ghost" onPress={onReset}>
          {t('重置')}
        </AppButton>
      )}
      <Text
        typography="caption"
        aria-live="polite"
        className="flex-1 text-center text-ink-tertiary"
      >
        {hint}
      </Text>
      <AppButton variant="ghost" size="lg" isDisabled={disabled} onPress={onPress}>
        {label}
      </AppButton>
    </View>
  )
}
