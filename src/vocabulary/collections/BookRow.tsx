import { StyleSheet, View } from 'react-native'
import { t } from '@/i18n/translator'
import { Image } from '@/platform/image'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { Control, IconControl, RAISED } from '@/ui/Control'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { MasteryBar } from '../controls/MasteryBar'
import { bookSelectionMetrics as METRICS, levelOf, type CollectionEntry } from './bookLists'

type BookRowProps = {
  book: CollectionEntry
  index: number
  checked: boolean
  busy: boolean
  onOpen: () => void
  onToggle: () => void
  onRename?: () => void
}

const { iconSize, settingsCell } = nativeVisualTokens
/** A single mastered word is still seen. */
const LEAST_PERCENT = 4
const ROW = cn('flex-row items-center pl-3 pr-1.5', RAISED)

export function BookRow({ book, index, checked, busy, onOpen, onToggle, onRename }: BookRowProps) {
  const { title, recentAdded, mastered = 0, total = 0, percent = 0 } = book
  return (
    <View className={ROW} style={styles.card}>
      <Control
        aria-label={t('查看词集 {{title}}', { title })}
        disabled={busy}
        onPress={onOpen}
        className="flex-1 flex-row items-center gap-3 py-3 pr-1"
      >
        <BookCoverThumb book={book} index={index} />
        <View className="flex-1 gap-1">
          <View className="flex-row items-baseline gap-1.5">
            <Text typography="label" weight="semibold" numberOfLines={1} className="shrink">
              {title}
            </Text>
            {Boolean(recentAdded) && (
              <Text
                typography="caption"
                weight="semibold"
                className="text-learning"
              >{`+${recentAdded}`}</Text>
            )}
          </View>
          <Text typography="caption" numberOfLines={1} className="tabular-nums text-ink-tertiary">
            {subtitleOf(book)}
          </Text>
          {mastered > 0 && total > 0 && (
            <MasteryBar
              label={`${title} ${t('掌握进度')}`}
              mastered={mastered}
              total={total}
              percent={Math.min(100, Math.max(LEAST_PERCENT, Math.round(percent)))}
              height={METRICS.progressHeight}
            />
          )}
        </View>
      </Control>
      {onRename && (
        <IconControl
          testID={`rename-collection-${book.id}`}
          label={`${t('重命名词集')} ${title}`}
          icon="clip.more"
          size={settingsCell.accessoryIconSize}
          ink="text-ink-secondary"
          disabled={busy}
          onPress={onRename}
        />
      )}
      <Control
        role="checkbox"
        aria-label={`${t('选择')} ${title}`}
        aria-checked={checked}
        disabled={busy}
        onPress={onToggle}
        className="size-11 items-center justify-center"
      >
        <View
          className={cn(
            'size-6 items-center justify-center rounded-full',
            checked ? 'bg-action' : 'border-[1.5px] border-ink-quaternary',
          )}
        >
          {checked && (
            <BrandIcon
              name="state.check"
              size={METRICS.checkIconSize}
              weight="bold"
              className="text-action-foreground"
              aria-hidden
            />
          )}
        </View>
      </Control>
    </View>
  )
}

export function BookRowsSkeleton() {
  return (
    <View accessible role="progressbar" aria-busy aria-label={t('加载中…')} className="gap-2.5">
      {[0, 1, 2].map((row) => (
        <View key={row} className={cn(ROW, 'gap-3 py-3 pr-4')} style={styles.card}>
          <Skeleton pulsing={false} style={styles.cover} />
          <View className="flex-1 gap-2">
            <Skeleton pulsing={false} className="h-4 w-1/2" />
            <Skeleton pulsing={false} className="h-3 w-1/3" />
          </View>
          <Skeleton pulsing={false} className="size-6 rounded-full" />
        </View>
      ))}
    </View>
  )
}

function subtitleOf({ total, mastered = 0 }: CollectionEntry): string {
  if (total === undefined) return t('尚未下载')
  return mastered > 0 && total > 0
    ? t('已掌握 {{mastered}} / {{total}}', { mastered, total })
    : t('共 {{count}} 词', { count: total })
}

const COVERS = {
  personal: { ground: 'bg-learning-soft', spine: 'bg-action/20' },
  level: { ground: 'bg-path-scene-warm', spine: 'bg-path-scene-detail' },
  even: { ground: 'bg-path-scene-outdoor', spine: 'bg-ink/10' },
  odd: { ground: 'bg-path-scene-neutral', spine: 'bg-path-scene-detail' },
}

function BookCoverThumb({ book, index }: { book: CollectionEntry; index: number }) {
  if (book.artwork_url)
    return <Image source={{ uri: book.artwork_url }} fit="cover" style={styles.cover} />
  const level = book.personal ? undefined : levelOf(book)
  const plain = index % 2 === 0 ? COVERS.even : COVERS.odd
  const { ground, spine } = book.personal ? COVERS.personal : level ? COVERS.level : plain
  return (
    <View
      aria-hidden
      className={cn('items-center justify-center pl-1', ground)}
      style={styles.cover}
    >
      <View className={cn('absolute inset-y-0 left-0 w-1', spine)} />
      {level ? (
        <>
          <Text typography="micro" className="text-ink-tertiary">
            JLPT
          </Text>
          <Text
            typography="title"
            weight="bold"
            className="tabular-nums text-learning"
          >{`N${level}`}</Text>
        </>
      ) : (
        <BrandIcon
          name={book.personal ? 'vocab.bookmark' : 'tab.vocab'}
          size={iconSize.ui}
          className={book.personal ? 'text-learning' : 'text-ink'}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { borderRadius: METRICS.cardRadius },
  cover: {
    width: 48,
    height: 56,
    overflow: 'hidden',
    borderTopLeftRadius: METRICS.coverRadiusSpine,
    borderBottomLeftRadius: METRICS.coverRadiusSpine,
    borderTopRightRadius: METRICS.coverRadiusEdge,
    borderBottomRightRadius: METRICS.coverRadiusEdge,
  },
})
