/** Joins what there is of a title. */
export const joinParts = (parts: readonly (string | undefined)[], separator = ' · ') =>
  parts.filter(Boolean).join(separator)
