/*
 * Shows one storage group with its size, an explanation, a way to clear it and the outcome of the
 * last clear. It picks its own resources and results out of the full lists, so the parent can hand
 * the same lists to each row. The whole row and the small button call the same handler and are
 * disabled together.
 */
import { Pressable, View } from 'react-native'
import { t, useInterfaceLanguage } from '@/i18n/translator'
import {
  storageGroup,
  type ClearResult,
  type MeasuredResource,
  type StorageGroup,
} from '@/media/storage/StorageResourceManager'
import { storageCategorySize } from '@/media/storage/storageSize'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'

type StorageGroupRowProps = {
  group: StorageGroup
  resources: readonly MeasuredResource[]
  /**
   * May hold results of the other group; they are filtered out below.
   */
  results: readonly ClearResult[]
  loading: boolean
  /**
   * True while either group is being cleared, so both rows are disabled.
   */
  busy: boolean
  onClear: () => void
}

export function StorageGroupRow({
  group,
  resources,
  results,
  loading,
  busy,
  onClear,
}: StorageGroupRowProps) {
  const language = useInterfaceLanguage()
  const { ids, bytes } = storageGroup(resources, group)
  const name = group === 'cache' ? t('缓存') : t('下载资源')
  // Null means that measuring failed, which is not the same as a size of 0.
  const size = bytes === null ? t('统计失败') : storageCategorySize(bytes, language)
  const disabled = busy || loading || ids.length === 0
  // After a clear of the cache, the row for downloads finds none of its ids among the results and
  // shows no outcome.
  const own = results.filter(({ id }) => ids.includes(id))
  // Results without an error fall away: null and 'StorageDatabaseBusy' give a list with just the
  // latter.
  const failures = own.flatMap(({ error }) => error ?? [])
  // The pressable lies beneath the content. The texts let presses through to it, while the line
  // with the button passes on what misses its children, so the button still gets its own.
  return (
    <View className="gap-1 px-cell-inset py-3.5">
      {/* Under the row and not around it: a browser allows no button inside a button. */}
      <Pressable
        role="button"
        aria-label={name}
        aria-disabled={disabled}
        disabled={disabled}
        onPress={onClear}
        className="absolute inset-0"
      />
      <View className="pointer-events-box-none flex-row items-center gap-3">
        <Text
          typography="label"
          weight="medium"
          className="pointer-events-none flex-1 tabular-nums"
        >
          {name + t('：') + (loading ? t('正在统计…') : size)}
        </Text>
        <ResourceClearButton
          label={t('清除{{category}}', { category: name })}
          disabled={disabled}
          onPress={onClear}
        />
      </View>
      <View className="pointer-events-none gap-1">
        <Text typography="detail" className="text-ink-tertiary">
          {group === 'cache'
            ? t('清除临时文件以释放空间，不会删除学习记录、收藏和已下载内容。')
            : t(
                '清除已下载的课程和辞书内容。需要时可重新下载，学习中的词书、收藏和学习进度会保留。',
              )}
        </Text>
        {own.length > 0 && (
          <Text
            typography="detail"
            aria-live="polite"
            className={failures.length > 0 ? 'text-danger' : 'text-ink-tertiary'}
          >
            {resultText(failures)}
          </Text>
        )}
      </View>
    </View>
  )
}

/**
 * Compares the joined list, so a specific message needs exactly one failure. No failure joins to
 * an empty string. Two failures, even equal ones, join with a comma, match no case and get the
 * general message.
 */
function resultText(failures: readonly string[]): string {
  switch (failures.join()) {
    case '':
      return t('清理完成。')
    // In this case and the next the content is gone already and just the tidying of the storage is
    // left, so the text must not say that clearing failed.
    case 'StorageSpaceRequired':
      return t('内容已清理，剩余空间不足以完成存储整理，请释放更多空间后重试。')
    case 'StorageDatabaseBusy':
      return t('内容已清理，存储整理暂未完成，请稍后重试。')
    default:
      return t('部分资源清理失败，请重试。')
  }
}

/**
 * Its visible text is the short word for clearing; the label also names the group, so that a
 * screen reader can tell the two buttons apart. `hitSlop` accepts presses a little outside the
 * small pill.
 */
function ResourceClearButton({
  label,
  disabled,
  onPress,
}: {
  label: string
  disabled: boolean
  onPress: () => void
}) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      hitSlop={8}
      onPress={onPress}
      className="h-7 justify-center rounded-full bg-fill px-3"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed, disabled }) })}
    >
      <Text typography="detail" weight="semibold" numberOfLines={1}>
        {t('清除')}
      </Text>
    </Pressable>
  )
}
