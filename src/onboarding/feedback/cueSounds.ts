/*
 * Maps the name of each sound file to its imported asset, from which the players are made.
 */
import ahaUnlock from '../../../assets/onboarding-audio/onboarding_aha_unlock.wav'
import cardFan from '../../../assets/onboarding-audio/onboarding_card_fan.wav'
import cardFlick from '../../../assets/onboarding-audio/onboarding_card_flick.wav'
import cardGather from '../../../assets/onboarding-audio/onboarding_card_gather.wav'
import commit from '../../../assets/onboarding-audio/onboarding_commit.wav'
import deckConfirm from '../../../assets/onboarding-audio/onboarding_deck_confirm.wav'
import select from '../../../assets/onboarding-audio/onboarding_select.wav'

/**
 * The keys must equal the file names on disk, because the feedback test reads the files by them. A
 * cue can name only a file that has a key here.
 */
export const CUE_SOUNDS = {
  'onboarding_select.wav': select,
  'onboarding_commit.wav': commit,
  'onboarding_card_flick.wav': cardFlick,
  'onboarding_card_fan.wav': cardFan,
  'onboarding_card_gather.wav': cardGather,
  'onboarding_aha_unlock.wav': ahaUnlock,
  'onboarding_deck_confirm.wav': deckConfirm,
}

export type CueSoundFile = keyof typeof CUE_SOUNDS
