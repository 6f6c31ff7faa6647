/**
 * Whether timed animations can be handed over whole, to run beside the script. Asked for where
 * there is no such driver, they run all the same, with a warning in the console.
 */
export type AnimationDriver = boolean
