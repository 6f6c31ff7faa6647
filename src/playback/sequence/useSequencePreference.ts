import { useMemo, useSyncExternalStore } from 'react'
import { subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { accountOwner } from '@/lib/query/accountSession'
import { useResourceEdit } from '@/lib/settings/useResourceEdit'
import { createSnapshotStore } from '@/lib/state/snapshotStore'
import { debugLog } from '@/lib/telemetry/debugLog'
import { playbackSequencePreference, savePreference } from './playbackPreferences'
import {
  DEFAULT_PLAYBACK_SEQUENCE,
  type SequenceMode,
  type SequencePreference,
} from './playbackSequence'

// A guest has no account to keep the choice in, so it lasts until the application ends.
const shared = createSnapshotStore(DEFAULT_PLAYBACK_SEQUENCE)
let lastQuickMode: SequenceMode = 'contrast'

export function useSequencePreference() {
  const owner = useSyncExternalStore(subscribeAccessTokenOwner, accountOwner)
  const setting = useMemo(() => (owner ? playbackSequencePreference() : null), [owner])
  const stored = useResourceEdit(setting, DEFAULT_PLAYBACK_SEQUENCE)
  const ofGuest = useSyncExternalStore(shared.subscribe, shared.getSnapshot)
  const current = () => (setting ? stored.current() : shared.getSnapshot())

  const change = (part: Partial<SequencePreference>) => {
    const next = { ...current(), ...part }
    share(next)
    if (setting) savePreference(() => stored.set(next))
  }
  const setMode = (mode: SequenceMode) => {
    debugLog('playback', 'sequence_mode_changed', { mode })
    change({ mode })
  }

  return {
    ...(setting ? stored.value : ofGuest),
    setMode,
    setRepeatLoop: (repeatLoop: boolean) => change({ repeatLoop }),
    /** Switches between the clip alone and the mode that was used last. */
    toggleQuickMode(): SequenceMode {
      const mode = current().mode === 'clip' ? lastQuickMode : 'clip'
      setMode(mode)
      return mode
    },
  }
}

function share(preference: SequencePreference): void {
  if (preference.mode !== 'clip') lastQuickMode = preference.mode
  shared.update(preference)
}
