/** What may be wrong with a clip, in the order in which learners are asked. */
export const CLIP_QUALITY_REASONS = [
  'boundary_cut',
  'extra_content',
  'subtitle',
  'unclear',
  'picture',
  'accent',
  'other',
] as const

export type ClipQualityReason = (typeof CLIP_QUALITY_REASONS)[number]

export const isClipQualityReason = (reason: unknown): reason is ClipQualityReason =>
  CLIP_QUALITY_REASONS.includes(reason as ClipQualityReason)
