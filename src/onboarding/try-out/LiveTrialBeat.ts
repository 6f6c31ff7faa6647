/** What the try-out asks for next. The questionnaire keeps it, so it outlasts the stage. */
export type LiveTrialBeat = 'scroll-word' | 'swipe-scene' | 'tap-word' | 'word-unlocked'
