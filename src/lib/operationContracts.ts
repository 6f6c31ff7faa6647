/** What holds for one operation of the app API, kept apart from the code that calls it. */
export type OperationContract = {
  /** The key of the deferred account action that carries the call. */
  operation?: string
  /**
   * No entry below has this together with `operation`.
   */
  resource?: { staleTime: number; useETag?: boolean }
  /** Per use of the operation: the kind of call, and the options of its parameters. */
  scenarios?: Record<string, { call: string; fields?: Record<string, object> }>
}

/**
 * The freeze is shallow: at run time it protects the entries, while the objects inside are
 * read-only for the compiler alone. `satisfies` checks the shape and keeps the literal types, so
 * that setAiConsent's call has the type 'execute' and not string. Scenarios let one operation
 * follow different rules: getAiConsent accepts 'cache-ok' for a view, but asks for
 * 'source-current' where consent is required.
 */
export const accountEndpointContracts = Object.freeze({
  endCurrentSession: { scenarios: { revoke: { call: 'execute' } } },
  deleteAccount: { scenarios: { request: { call: 'execute' } } },
  getAiConsent: {
    scenarios: {
      view: { call: 'read', fields: { read: { freshness: 'cache-ok' } } },
      required: { call: 'read', fields: { read: { freshness: 'source-current' } } },
    },
  },
  setAiConsent: { scenarios: { submit: { call: 'execute' } } },
  getAccountSettings: {
    resource: { staleTime: 5_000, useETag: true },
    scenarios: {
      view: { call: 'read', fields: { read: { freshness: 'stale-while-revalidate' } } },
    },
  },
  saveOnboardingRecord: {
    operation: 'account.onboarding.save',
    scenarios: { submit: { call: 'save', fields: { send: { maxWaitMs: 0 } } } },
  },
  getSyncToken: { scenarios: { connect: { call: '适配器合同' } } },
} as const satisfies Record<string, OperationContract>)

/**
 * Entries with an `operation` are the ones whose scenario calls 'save', and each of them sets
 * maxWaitMs. Reporting a challenge may wait 60_000 ms and has at most 5 attempts, whereas
 * completing a course and recording an event set the wait to 0 and name no limit of attempts.
 */
export const learningOperationContracts = Object.freeze({
  reportChallenge: {
    operation: 'course.report',
    scenarios: {
      submit: { call: 'save', fields: { send: { maxWaitMs: 60_000, maxAttempts: 5 } } },
    },
  },
  getStudySnapshot: {
    resource: { staleTime: 30_000, useETag: true },
    scenarios: {
      view: { call: 'read', fields: { read: { freshness: 'stale-while-revalidate' } } },
    },
  },
  getLearningGrowth: {
    resource: { staleTime: 30_000, useETag: true },
    scenarios: {
      view: { call: 'read', fields: { read: { freshness: 'stale-while-revalidate' } } },
    },
  },
  listCourseProgress: { resource: { staleTime: 30_000 } },
  completeCourse: {
    operation: 'learning.course.complete',
    scenarios: { submit: { call: 'save', fields: { send: { maxWaitMs: 0 } } } },
  },
  recordLearningEvent: {
    operation: 'learning.event.record',
    scenarios: { submit: { call: 'save', fields: { send: { maxWaitMs: 0 } } } },
  },
} as const satisfies Record<string, OperationContract>)
