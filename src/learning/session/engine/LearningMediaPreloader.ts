import { errorText } from '@/lib/errors/errorText'
import { playbackSourceFromGrant } from '@/lib/http/playbackSource'
import { debugLog } from '@/lib/telemetry/debugLog'
import { clipPreparation } from '@/platform/clip-preparation'
import type { MediaWish } from './LearningMedia'

/** Tells the player which clips to fetch ahead. Each list replaces the one before. */
export class LearningMediaPreloader {
  #signature = ''

  update({ base, keys, enabled, grants }: Pick<MediaWish, 'base' | 'keys' | 'enabled' | 'grants'>) {
    const uris = [...new Set(enabled ? keys : [])].flatMap(
      (key) => playbackSourceFromGrant(base, key, grants.get(key))?.uri ?? [],
    )
    const signature = JSON.stringify(uris)
    if (signature === this.#signature) return
    this.#signature = signature
    clipPreparation.preloadMedia(uris, {}).catch((error: unknown) => {
      debugLog('media', 'byte preload deferred', { reason: errorText(error) })
    })
  }

  dispose(): void {
    this.update({ base: '', keys: [], enabled: false, grants: new Map() })
  }
}
