import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { t } from '@/i18n/translator'
import { Image } from '@/platform/image'
import { Control } from '@/ui/Control'
import { Skeleton } from '@/ui/Skeleton'
import { Text } from '@/ui/Text'
import type { ProfileClipItem } from './profileClipsQuery'

export type SavedTileProps = {
  item: ProfileClipItem
  /** It can be seen. */
  active: boolean
  /** Changes whenever the list has been loaded again. */
  revision: number
  onOpen: (clipId: string) => void
  /** Loads the list again, which brings a fresh token for the posters. */
  onRetry?: () => void
}

export const TILE = 'w-1/3 p-px'

export function SavedTile({ item, active, revision, onOpen, onRetry }: SavedTileProps) {
  const { source, status, attempt, report } = usePoster(item, revision)
  return (
    <View className={TILE}>
      <Control
        aria-label={item.title}
        onPress={() => onOpen(item.id)}
        className="aspect-[3/4] items-center justify-center gap-2 overflow-hidden bg-fill p-2"
      >
        {source && status !== 'error' ? (
          <Image
            key={attempt}
            source={source}
            fit="cover"
            style={StyleSheet.absoluteFill}
            onDisplay={() => report('ready')}
            onError={() => report('error')}
          />
        ) : (
          <Text
            typography="detail"
            language="ja"
            numberOfLines={3}
            className="text-center text-ink-secondary"
          >
            {item.title}
          </Text>
        )}
        {source && status === 'loading' && (
          <Skeleton pulsing={active} className="absolute inset-0 rounded-none" />
        )}
        {!source && (
          <Text typography="caption" className="text-center text-ink-tertiary">
            {t('封面暂不可用')}
          </Text>
        )}
      </Control>
      {/* Over the tile and not in it: a screen reader doesn't look for buttons inside a button. */}
      {status === 'error' && (
        <Control
          onPress={onRetry}
          className="absolute inset-x-0 bottom-0 h-11 items-center justify-center"
        >
          <Text typography="caption" weight="semibold" className="text-action-text">
            {t('重新加载封面')}
          </Text>
        </Control>
      )}
    </View>
  )
}

type PosterStatus = 'loading' | 'ready' | 'error'

/** A request keeps the headers it began with, or each new token would fetch all posters again. */
function usePoster({ posterUrl, posterHeaders }: ProfileClipItem, revision: number) {
  const request = (attempt: number) => ({
    source: posterUrl === undefined ? undefined : { uri: posterUrl, headers: posterHeaders },
    status: 'loading' as PosterStatus,
    attempt,
    revision,
  })
  const [poster, setPoster] = useState(() => request(0))
  const wasReloaded = poster.revision !== revision
  // A slow refusal of an expired token comes when the list has brought the next one.
  const hasNews = wasReloaded || poster.source?.headers !== posterHeaders
  if (poster.source?.uri !== posterUrl || (hasNews && poster.status === 'error')) {
    setPoster(request(poster.attempt + 1))
  } else if (wasReloaded) setPoster({ ...poster, revision })
  return { ...poster, report: (status: PosterStatus) => setPoster((now) => ({ ...now, status })) }
}
