/*
 * Holds the faults of paged contracts by code and makes the errors from them. Misuse asks for a
 * changed input, busy asks to wait, and a missing collection may be retried.
 */
import { ContractError, type ContractFault } from '@/lib/errors/contractFault'

const misuse = (message: string) =>
  ({ category: 'validation', recovery: 'change-input', message }) as const
const busy = (message: string) => ({ category: 'dependency', recovery: 'wait', message }) as const

/**
 * With satisfies, the entries are checked while their keys stay literal, so pageFault accepts no
 * code that isn't listed here.
 */
const FAULTS = {
  'invalid-pages': misuse('Pages require a source and an explicit next cursor.'),
  'invalid-pages-projection': misuse(
    'Page source definitions cannot replace committed data with selected, initial or placeholder data.',
  ),
  'page-kind-conflict': misuse('A query identity cannot change its pagination capabilities.'),
  'invalid-page-window': misuse('This window has no query adapter binding.'),
  'page-view-conflict': misuse('A query identity cannot change its view retention scope.'),
  'missing-previous-cursor': misuse('A page window must define its previous cursor.'),
  'pull-busy': busy("Wait for this stream's current input before submitting another input."),
  'pages-busy': busy('Wait for the current collection read before changing direction.'),
  'pull-input-required': busy('This source requires an explicit pull input.'),
  'missing-page': {
    category: 'unknown',
    recovery: 'retry',
    message: 'The source returned no collection.',
  },
} satisfies Record<string, Omit<ContractFault, 'code'>>

/**
 * The code comes from the key, so an entry can't carry a different one.
 */
export const pageFault = (code: keyof typeof FAULTS): ContractError =>
  new ContractError({ code, ...FAULTS[code] })
