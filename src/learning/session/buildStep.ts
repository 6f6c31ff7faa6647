/*
 * Builds the contracts from which a feed's pages are made, first for a word's own clip and then
 * for its other clips. `expandTargetContracts` puts the given clip first and derives the rest
 * through `furtherContract`, which runs `buildStep` again with another clip. All of them carry the
 * same event id and differ in step id.
 */
import type { FeedClip, FeedEntry } from './FeedEntry'
import type { TargetContract } from './LearningStep'
import { withTargetMarks } from './withTargetMarks'

/** The page of the entry's own clip. Its step id is the event id. */
export function buildStep(entry: FeedEntry, eventId: string): TargetContract {
  const { identity, clip } = entry
  const { material } = clip
  const tokens = withTargetMarks(material.transcript.tokens, identity)
  // The marked tokens are used twice: reduced to id and surface for the contract, and without
  // their authority key for the transcript. A missing or empty clip list becomes one with the
  // entry's own clip, so the card has at least one.
  return {
    eventId,
    identityId: identity.identityId,
    clipId: clip.clipId,
    presentationMode: 'no_question',
    contentProjectionDigest: material.contentProjectionDigest,
    tokens: tokens.map(({ tokenId, surface }) => ({ tokenId, surface })),
    card: { ...entry, clips: entry.clips?.length ? entry.clips : [clip] },
    step: {
      stepId: eventId,
      target: {
        targetId: identity.targetId,
        writtenForm: identity.writtenForm,
        reading: identity.reading,
      },
      clip: {
        clipId: clip.clipId,
        contentProjectionDigest: material.contentProjectionDigest,
        resourceVersions: material.resourceVersions,
        source: material.source,
        transcript: {
          ...material.transcript,
          tokens: tokens.map(({ authorityKey: _key, ...token }) => token),
        },
        playbackStartMs: material.playbackStartMs,
        playbackEndMs: material.playbackEndMs,
      },
      isClipSaved: material.isClipSaved,
      question: { type: 'no_question' },
    },
  }
}

/** One page for each clip of the word, the given one first. */
export function expandTargetContracts(contract: TargetContract): TargetContract[] {
  const { card } = contract
  const isOwn = ({ clipId }: FeedClip) => clipId === contract.clipId
  // The list's own object for the clip is preferred, and the card's serves when the list lacks it.
  const clip = card.clips.find(isOwn) ?? card.clip
  const others = card.clips.filter((other) => !isOwn(other))
  const first = { ...contract, card: { ...card, clip, clips: [clip, ...others] } }
  // For clips x, y and z, a contract of y with step id e gives the pages e, e:x and e:z.
  return [first, ...others.map((other) => furtherContract(first, other))]
}

/** The page of another clip of the same word. */
export function furtherContract({ card, eventId }: TargetContract, clip: FeedClip): TargetContract {
  const contract = buildStep({ ...card, clip }, eventId)
  // `buildStep` sets the plain event id as step id, which would clash with the word's first page.
  return { ...contract, step: { ...contract.step, stepId: `${eventId}:${clip.clipId}` } }
}
