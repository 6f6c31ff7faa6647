/*
 * Defines the account settings for playback speed and sequence, and saves edits to them. Both
 * settings pair a default with a decoder that throws on a malformed value, and build their legacy
 * key from the account id.
 */
import { appEnvironment } from '@/config/appEnvironment'
import { accountSetting } from '@/lib/settings/accountSettings'
import type { SettingWriteOperation } from '@/lib/settings/settingWrite'
import { decodeSequencePreference, DEFAULT_PLAYBACK_SEQUENCE } from './playbackSequence'
import { decodeSpeedPreference, DEFAULT_SPEED } from './playbackSpeed'

export const playbackPreference = () =>
  accountSetting(
    { key: 'playback.speed', defaultValue: DEFAULT_SPEED, decode: decodeSpeedPreference },
    legacyKey('playback-speed'),
  )

export const playbackSequencePreference = () =>
  accountSetting(
    {
      key: 'playback.sequence',
      defaultValue: DEFAULT_PLAYBACK_SEQUENCE,
      decode: decodeSequencePreference,
    },
    legacyKey('playback-sequence'),
  )

/** Commits an edit at once. The clip plays on whatever becomes of it, also without an account. */
export function savePreference(prepare: () => SettingWriteOperation): void {
  // The async wrapper turns an error thrown by prepare() into a rejection, so one catch covers
  // building the edit and committing it.
  const save = async () => prepare().commit()
  save().catch(() => {})
}

const legacyKey = (name: string) => (accountId: string) =>
  `${appEnvironment.storageNamespace}:${name}:${accountId}`
