import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import type { QueryClient } from '@tanstack/react-query'
import {
  playbackWindowKey,
  rememberPlaybackWindow,
} from '@/learning/content/confirmedPlaybackWindow'
import type { ClipReview } from '@/learning/reports/ClipReview'
import { playbackWindowAction } from '@/lib/actions/accountCloudActions'
import { PlaybackWindowConflictError, validatePlaybackWindow } from '@/lib/actions/playbackWindow'
import type { PlaybackWindow } from '@/lib/actions/playbackWindow'
import { appApi } from '@/lib/app-api/appApi'
import { queryGuard } from '@/lib/query/accountSession'
import { serialWrites, useLatestPending } from '@/lib/query/serialWrites'
import { decodePublicUuid } from '@/lib/replica/decodePublicUuid'
import { resourceVersionsOf } from '@/lib/replica/resourceVersions'
import { ContractError } from '@/lib/errors/contractFault'
import { useStableActions } from '@/ui/useStableActions'

type Span = { startMs: number; endMs: number }

/** The clip as one page shows it. */
type Page = { clip: string; mediaDigest: string; minimumVersion: number }

type WindowIntent = Span &
  Page & {
    /** What the editor started from. */
    expected: Span
    guard: () => void
    /** How many conflicts the clip had met when this was asked for. */
    conflictEpoch: number
  }

/** The window that a page plays in place of its material's, if there is one, and how it is changed. */
export function usePlaybackWindow(clipId: string, mediaDigest = '', minimumVersion = 0) {
  const client = useQueryClient()
  const page = { clip: decodePublicUuid(clipId, 'clp_') ?? '', mediaDigest, minimumVersion }
  const queryKey = playbackWindowKey(page.clip)
  const { data: confirmed } = useQuery<PlaybackWindow>({ queryKey, queryFn: skipToken })
  const writes = serialWrites<WindowIntent>(client, ['clip-window-write', ...queryKey])
  const pending = useLatestPending(writes, (intent) => intent.mediaDigest === mediaDigest)
  const current: Span | undefined = pending ?? windowFor(page, confirmed)

  function setWindow(startMs: number, endMs: number, fromStartMs: number, fromEndMs: number) {
    const intent = {
      ...page,
      startMs,
      endMs,
      expected: { startMs: fromStartMs, endMs: fromEndMs },
      guard: queryGuard(),
      conflictEpoch: conflictEpoch(client, page.clip),
    }
    return writes.run(intent, () => saveWindow(client, intent))
  }
  return { current, ...useStableActions({ setWindow }) }
}

async function saveWindow(client: QueryClient, intent: WindowIntent): Promise<void> {
  const { clip, startMs, endMs, guard } = intent
  guard()
  if (!clip || !intent.mediaDigest) throw new Error('Invalid playback window identity.')
  const confirmed = client.getQueryData<PlaybackWindow>(playbackWindowKey(clip))
  // It was made before the manager saw the server's newer window, and would overwrite that.
  if (conflictEpoch(client, clip) !== intent.conflictEpoch) {
    throw new PlaybackWindowConflictError(confirmed)
  }
  const { startMs: expectedStartMs, endMs: expectedEndMs } =
    windowFor(intent, confirmed) ?? intent.expected
  try {
    const { result } = await playbackWindowAction
      .prepare({ clip, startMs, endMs, expectedStartMs, expectedEndMs })
      .confirm()
    await rememberPlaybackWindow(result, guard)
  } catch (error) {
    if (!(error instanceof ContractError) || error.fault.category !== 'conflict') throw error
    guard()
    client.setQueryData(conflictKey(clip), conflictEpoch(client, clip) + 1)
    const { playbackWindow: window } = (await appApi.getClipReview(clip)) as ClipReview
    guard()
    if (window?.mediaDigest !== intent.mediaDigest) throw error
    validatePlaybackWindow(window, clip, window.startMs, window.endMs)
    await rememberPlaybackWindow(window, guard)
    throw new PlaybackWindowConflictError(window)
  }
}

/** A window of other media, or one older than the page's material, says nothing about the page. */
function windowFor(page: Page, window: PlaybackWindow | undefined): PlaybackWindow | undefined {
  if (window?.mediaDigest !== page.mediaDigest) return undefined
  const version = resourceVersionsOf(window.resourceVersions).clip ?? 0
  return version >= page.minimumVersion ? window : undefined
}

const conflictKey = (clip: string) => [...playbackWindowKey(clip), 'conflict']
const conflictEpoch = (client: QueryClient, clip: string) =>
  client.getQueryData<number>(conflictKey(clip)) ?? 0
