/** How old the answers of the feed-like reads may be, and how soon a failed one is tried again. */
export const feedReadCatalog = Object.freeze({
  listClipSaves: { resource: { staleTime: 30_000, useETag: true } },
  getGuestVerticalFeed: { resource: { staleTime: 60_000 } },
  getLearningFeedPage: { current: { retryDelayMs: 10_000 } },
  getTargetClipFeed: { scenarios: { validateFirstPage: { staleTime: 86_400_000 } } },
} as const)
