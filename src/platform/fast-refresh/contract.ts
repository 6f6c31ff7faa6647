/**
 * For a module that holds what can't be held twice. In development a saved file is run again, and so is
 * whatever imports it: the application then starts anew. `name` is the module's own.
 */
export type StartAnewWhenReplaced = (name: string) => void
