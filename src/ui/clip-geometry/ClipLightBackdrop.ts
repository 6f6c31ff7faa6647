import { createContext, use } from 'react'

/**
 * Whether the controls of a clip stand on the light page around it, in ink, instead of on the
 * picture, in white with a shadow. A screen says so for everything inside it.
 */
export const ClipLightBackdrop = createContext(false)

export const useClipLightBackdrop = (): boolean => use(ClipLightBackdrop)
