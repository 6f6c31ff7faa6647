/** What an error says of itself: for logs and for other errors, not for learners. */
export const errorText = (error: unknown): string =>
  error instanceof Error ? error.message : String(error)
