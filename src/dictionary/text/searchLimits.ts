/** What the search server and every device must agree on. */
export const DICTIONARY_SEARCH_LIMITS = Object.freeze({
  revision: 4,
  maxQueryUtf16: 100,
  maxAnalysisUtf16: 2000,
  maxDeconjugationUtf16: 40,
  maxDeconjugationDepth: 8,
  maxDeconjugationStates: 512,
  maxTextGrowth: 10,
  maxPageSize: 60,
})
