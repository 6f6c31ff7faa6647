import type { FilePath } from '@/platform/files/contract'

/** Holds clips, posters and their usage records under their digests, for every account. */
export const mediaDirectory = (): FilePath => 'documents/learning-media'
