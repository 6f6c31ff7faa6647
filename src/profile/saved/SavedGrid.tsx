/*
 * Shows saved clips as a grid of tiles, or what stands in for them. A guest gets the guest panel
 * whatever the other props say, and a first load gets placeholders. Otherwise an error notice or
 * the message for an empty list comes above the tiles.
 */
import { View } from 'react-native'
import { t, useTranslation } from '@/i18n/translator'
import { EmptyPanel } from '@/ui/EmptyPanel'
import { InlineNotice } from '@/ui/notices/notices'
import { Skeleton } from '@/ui/Skeleton'
import { GuestPanel } from '@/ui/GuestPanel'
import type { ProfileClipItem } from './profileClipsQuery'
import { SavedTile, TILE, type SavedTileProps } from './SavedTile'

export type SavedGridProps = Omit<SavedTileProps, 'item'> & {
  items: readonly ProfileClipItem[]
  /** What is said when there are none. */
  empty: string
  guest: boolean
  loading: boolean
  error: boolean
  onSignIn?: () => void
}

/**
 * Two rows, as a tile takes a third of the width.
 */
const PLACEHOLDERS = 6

export function SavedGrid(props: SavedGridProps) {
  useTranslation()
  // The rest is just what a tile needs besides its item. Active and onRetry are read from it
  // afterwards, so that the tiles still receive them.
  const { items, empty, guest, loading, error, onSignIn, ...tile } = props
  const { active, onRetry } = tile
  if (guest) return <GuestPanel onSignIn={onSignIn} />
  // With clips at hand, a reload leaves them on the page.
  if (loading && items.length === 0) {
    return (
      <View role="progressbar" aria-label={t('正在加载收藏')} className="flex-row flex-wrap">
        {Array.from({ length: PLACEHOLDERS }, (_, place) => (
          <View key={place} className={TILE}>
            <Skeleton pulsing={active} className="aspect-[3/4] rounded-none" />
          </View>
        ))}
      </View>
    )
  }
  // After an error the tiles already loaded stay, and the empty message is held back, since a
  // failed load doesn't show that there are no clips. Without onRetry the notice has no action.
  return (
    <>
      {error && (
        <InlineNotice className="m-page" action={onRetry && { label: t('重试'), onPress: onRetry }}>
          {t('无法加载收藏，请重试。')}
        </InlineNotice>
      )}
      {!error && items.length === 0 && <EmptyPanel message={empty} />}
      <View className="flex-row flex-wrap">
        {items.map((item) => (
          <SavedTile key={item.id} item={item} {...tile} />
        ))}
      </View>
    </>
  )
}
