import type { AuthSessionOpenOptions } from 'expo-web-browser'

/** A page in a task of its own stays open there, and Android brings it back in place of the next one. */
export const IN_THIS_TASK: AuthSessionOpenOptions = { createTask: false }
