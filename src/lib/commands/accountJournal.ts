import { accountState } from '@/lib/state/accountState'
import { StateCommandJournal, stateCommandStore } from './commandJournal'

/** The one journal of the application. */
export const commandJournal = new StateCommandJournal(accountState, stateCommandStore)
