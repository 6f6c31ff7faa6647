import { VOICE_COUNT, wrapVoice, wrapWord } from './showcase'

export type Axis = 'horizontal' | 'vertical'
export type Direction = 1 | -1

/** The word in front, and its voice. */
export type DeckPlace = { wordIndex: number; sceneIndex: number }

/** A place in the deck, with the direction of the last move. */
export type LaunchPosition = DeckPlace & { lastAxis: Axis; lastDir: Direction }

export const FIRST_POSITION: LaunchPosition = {
  wordIndex: 0,
  sceneIndex: 0,
  lastAxis: 'horizontal',
  lastDir: 1,
}

export const slideVoice = (from: DeckPlace, dir: Direction): LaunchPosition => ({
  ...chooseVoice(from, wrapVoice(from.sceneIndex + dir)),
  lastDir: dir,
})

export const chooseVoice = (from: DeckPlace, sceneIndex: number): LaunchPosition => ({
  wordIndex: from.wordIndex,
  sceneIndex,
  lastAxis: 'horizontal',
  lastDir: sceneIndex >= from.sceneIndex ? 1 : -1,
})

export const scrollWord = (from: DeckPlace, dir: Direction): LaunchPosition => ({
  wordIndex: wrapWord(from.wordIndex + dir),
  sceneIndex: 0,
  lastAxis: 'vertical',
  lastDir: dir,
})

/** Through a word's voices, then on to the next word. */
export const advance = (from: DeckPlace): LaunchPosition =>
  from.sceneIndex < VOICE_COUNT - 1 ? slideVoice(from, 1) : scrollWord(from, 1)
