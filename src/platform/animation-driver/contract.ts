/**
 * Whether the platform can run timed animations outside of the script. Where it can't, asking for
 * it makes no difference but a warning in the console.
 */
export type AnimationDriver = boolean
