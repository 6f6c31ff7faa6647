import { accountState } from '@/lib/query/accountSession'
import { StateCommandJournal } from './commandJournal'
import { stateCommandStore } from './commandStore'

/** The one journal of the application. */
export const commandJournal = new StateCommandJournal(accountState, stateCommandStore)
