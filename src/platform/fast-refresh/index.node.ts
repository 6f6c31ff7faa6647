import type { StartAnewWhenReplaced } from './contract'

// Tests load modules anew on purpose.
export const startAnewWhenReplaced: StartAnewWhenReplaced = () => {}
