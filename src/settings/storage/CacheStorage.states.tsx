/*
 * Builds gallery states for the storage page from made-up measurements, plus one for the progress
 * balls on their dark tile. The `page` helper fills in a device and two resources, and a state
 * overrides what differs.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import type { ComponentStates } from '@/ui/gallery/componentStates'
import { CacheStorage, type CacheStorageProps } from './CacheStorage'
import { DualBallProgress } from './DualBallProgress'

/**
 * Binary, so 1,073,741,824 bytes.
 */
const GIGABYTE = 2 ** 30
const nothing = () => {}
/**
 * Counts all bytes as reclaimable and reports no error.
 */
const usage = (bytes: number) => ({ usage: { bytes, reclaimableBytes: bytes }, error: null })
const database = { id: 'database', group: 'cache', ...usage(0.31 * GIGABYTE) } as const
const packages = { id: 'public-content', group: 'downloads', ...usage(1.1 * GIGABYTE) } as const
/**
 * 20 of 64 free makes the used share 0.6875, and 1.5 of 64 gives the application about 2%.
 */
const device = {
  totalBytes: 64 * GIGABYTE,
  freeBytes: 20 * GIGABYTE,
  appBytes: 1.5 * GIGABYTE,
  appBytesComplete: true,
}

const page = (height: number, state: () => Partial<CacheStorageProps>) => () => (
  <View className="-mx-page" style={{ height }}>
    <CacheStorage
      snapshot={{ device, deviceError: null, resources: [database, packages] }}
      loading={false}
      refreshing={false}
      cleaning={[]}
      confirmation={null}
      results={[]}
      error={null}
      onClear={nothing}
      onConfirm={nothing}
      onCancel={nothing}
      onRetry={nothing}
      onBack={nothing}
      {...state()}
    />
  </View>
)

/**
 * Where little could be measured there is still a snapshot, but its device is null and one
 * resource has an error. That brings up the notice, the error text and the retry button together.
 */
export const cacheStorageStates: ComponentStates = {
  name: 'CacheStorage',
  ground: 'sheet',
  states: {
    'cleared, but the disk is too full': page(720, () => ({
      results: [{ id: 'database', error: 'StorageSpaceRequired' }],
    })),
    measuring: page(640, () => ({ snapshot: null, loading: true })),
    'little could be measured': page(820, () => ({
      snapshot: {
        device: null,
        deviceError: 'StorageModuleUnavailable',
        resources: [{ ...database, usage: null, error: 'Error' }, packages],
      },
      error: t('清理失败，请重试。'),
    })),
    'while it clears': () => (
      <View className="self-start bg-shadow-ink/85 p-2">
        <DualBallProgress />
      </View>
    ),
  },
}
