import type { AnimationDriver } from './contract'

export const useNativeDriver: AnimationDriver = false
