import { CancelledError } from '@tanstack/react-query'
import { appEnvironment } from '@/config/appEnvironment'
import { guestHorizontalPagination } from '@/learning/content/pagination'
import { posterOf, rubyOf, sourceOf } from '@/learning/content/projectClipMaterial'
import { feedReadCatalog } from '@/learning/session/sources/feedReadCatalog'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { httpFault } from '@/lib/errors/requestErrors'
import { httpFetch } from '@/lib/http/httpFetch'
import { clipDeliveryHeaders } from '@/lib/http/playbackSource'
import { getSessionQueryClient } from '@/lib/query/accountSession'
import { onboardingRecord } from '@/lib/settings/onboardingRecord'
import { ContractError } from '@/lib/errors/contractFault'
import { asRecord, isFilled, isRecord } from '@/lib/valueChecks'
import { clipOrFirst } from './guestFeedState'
import type { GuestClip, GuestClipPage, GuestFeedState, GuestRow } from './guestFeedState'
import type { GuestStore } from './guestStore'

/** Who asks. The token is a secret: neither it nor a query key that holds it may be logged. */
export type Guest = { token: string; supportLanguage: string }

/** A page of a word's clips. `after` is left out for the first. */
export type ClipPageAddress = { targetId: string; after?: string }

export const GUEST_FRESH_MS = feedReadCatalog.getGuestVerticalFeed.resource.staleTime

export const guestLoadError = (cause?: unknown) => new LocalizedError('加载失败，请重试', { cause })

/** The words of the feed, opened where the guest left it, with the clips of that word. */
export async function readVertical(
  supportLanguage: string,
  signal: AbortSignal,
  store: GuestStore,
): Promise<GuestFeedState> {
  const { token, selectedId, selectedClipId } = await store.restore()
  const guest = { token, supportLanguage }
  let rows = decodeRows(await post('vertical', { token, body: { supportLanguage }, signal }))
  const stored = rows.findIndex(({ targetId }) => targetId === selectedId)
  const start = Math.max(0, stored)
  rows = await loadGuestRows(guest, rows, { positions: [start], signal })
  if (!rows[start]?.clips)
    rows = await loadGuestRows(guest, rows, { positions: [start + 1], signal })

  const opened = rows.find(({ clips }) => clips)
  const clip = clipOrFirst(opened, opened?.targetId === selectedId ? selectedClipId : undefined)
  if (!opened || !clip) throw rows[start]?.error ?? guestLoadError()
  const { targetId } = opened
  return { token, rows, selectedId: targetId, selectedClips: { [targetId]: clip.clipId } }
}

export async function readHorizontal(
  { token, supportLanguage }: Guest,
  address: ClipPageAddress,
  signal: AbortSignal,
): Promise<GuestClipPage> {
  const body = { supportLanguage, ...address, limit: guestHorizontalPagination.pageSize }
  const answer = await post('horizontal', { token, body, signal, headers: clipDeliveryHeaders })
  return decodeClipPage(answer, address)
}

export function guestPage(
  guest: Guest,
  { targetId, after }: ClipPageAddress,
  { force = false } = {},
): Promise<GuestClipPage> {
  return getSessionQueryClient().fetchQuery({
    queryKey: ['guest-clips', guest.token, guest.supportLanguage, targetId, after ?? null],
    queryFn: ({ signal }) => readHorizontal(guest, { targetId, after }, signal),
    staleTime: force ? 0 : GUEST_FRESH_MS,
  })
}

type RowLoad = {
  positions: readonly number[]
  signal: AbortSignal
  onRow?: (row: GuestRow) => void
}

/** The rows, with the first clips of those at these positions. A failure stays on its row. */
export function loadGuestRows(
  guest: Guest,
  rows: readonly GuestRow[],
  { positions, signal, onRow }: RowLoad,
): Promise<GuestRow[]> {
  const load = async (row: GuestRow): Promise<GuestRow> => {
    try {
      return { ...row, ...(await guestPage(guest, { targetId: row.targetId })), error: null }
    } catch (error) {
      if (signal.aborted || isCancellation(error)) throw error
      return { ...row, clips: null, error: error instanceof Error ? error : guestLoadError(error) }
    }
  }
  return Promise.all(
    rows.map(async (row, position) => {
      if (row.clips || !positions.includes(position)) return row
      const settled = await load(row)
      if (!signal.aborted) onRow?.(settled)
      return settled
    }),
  )
}

const isCancellation = (error: unknown) =>
  error instanceof CancelledError || (error instanceof Error && error.name === 'AbortError')

type GuestRequest = { token: string; body: object; signal: AbortSignal; headers?: object }

async function post(read: 'vertical' | 'horizontal', request: GuestRequest): Promise<unknown> {
  const { token, body, signal, headers } = request
  const level = await answeredLevel()
  const query = level ? `?level=${encodeURIComponent(level)}` : ''
  const response = await httpFetch(`${appEnvironment.apiBaseUrl}/v1/guest/feed/${read}${query}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json', ...headers },
    body: JSON.stringify(body),
    signal,
  })
  const { ok, status } = response
  if (!ok) {
    const message = `Guest ${read} read failed with HTTP ${status}.`
    throw Object.assign(new ContractError(httpFault(status, `http-${status}`, message)), { status })
  }
  return response.json().catch((error: unknown) => Promise.reject(guestLoadError(error)))
}

/** By this a server may begin with the clips that onboarding's plan has shown. */
const answeredLevel = () =>
  onboardingRecord.get().then(
    (record) => record?.answers.level || undefined,
    () => undefined,
  )

function decodeRows(body: unknown): GuestRow[] {
  const { limit, rows } = asRecord(body)
  if (!Array.isArray(rows) || rows.length === 0 || rows.length !== limit || !rows.every(isRow)) {
    throw guestLoadError()
  }
  return rows.map((row) => ({ ...row, clips: null, error: null }))
}

function isRow(row: unknown): row is Pick<GuestRow, 'targetId' | 'writtenForm'> {
  const { targetId, writtenForm, reading } = asRecord(row)
  return isFilled(targetId) && isFilled(writtenForm) && isOptionalText(reading)
}

function decodeClipPage(body: unknown, { targetId, after }: ClipPageAddress): GuestClipPage {
  const { clips, nextCursor, ...page } = asRecord(body)
  if (page.targetId !== targetId || !Array.isArray(clips) || !clips.every(isClip)) {
    throw guestLoadError()
  }
  const cursor = clips.find(({ clipId }) => clipId === nextCursor && clipId !== after)?.clipId
  const isEmptyRow = after === undefined && clips.length === 0
  if (isEmptyRow || (nextCursor != null && !cursor)) throw guestLoadError()

  const adopt = ({ transcript, ...clip }: GuestClip): GuestClip => {
    const tokens = transcript.tokens.map((token) => ({
      ...token,
      ruby: rubyOf(token),
      isTarget: token.identityId === targetId,
    }))
    return {
      ...clip,
      source: sourceOf(clip.source),
      poster: posterOf(clip.poster),
      pageAfter: after,
      transcript: { ...transcript, tokens },
    }
  }
  return { clips: clips.map(adopt), nextCursor: cursor ?? null }
}

function isClip(clip: unknown): clip is GuestClip {
  const { clipId, mediaDigest, transcript, playbackStartMs, playbackEndMs } = asRecord(clip)
  return (
    isFilled(clipId) &&
    isFilled(mediaDigest) &&
    isTranscript(transcript) &&
    typeof playbackStartMs === 'number' &&
    typeof playbackEndMs === 'number'
  )
}

/** A guest's clips reach the screen as they come, and what isn't a text there ends the whole feed. */
function isTranscript(transcript: unknown): boolean {
  const { targetText, supportTranslation, transliteration, tokens } = asRecord(transcript)
  return (
    typeof targetText === 'string' &&
    [supportTranslation, transliteration].every(isOptionalText) &&
    Array.isArray(tokens) &&
    tokens.every(isToken)
  )
}

function isToken(token: unknown): boolean {
  if (!isRecord(token)) return false
  const { tokenId, identityId, surface, startUtf16, endUtf16, timing } = token
  const { startMs, endMs } = asRecord(timing)
  return (
    [tokenId, identityId, surface].every(isOptionalText) &&
    [startUtf16, endUtf16, startMs, endMs].every((number) => typeof (number ?? 0) === 'number')
  )
}

const isOptionalText = (value: unknown) => typeof (value ?? '') === 'string'
