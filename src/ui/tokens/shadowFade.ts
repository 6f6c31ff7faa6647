/** How a drawn shadow fades: at each share of its extent, the share of its strongest alpha. */
export const SHADOW_FADE = {
  positions: [0, 0.07, 0.13, 0.2, 0.27, 0.33, 0.4, 0.47, 0.53, 0.6, 0.67, 0.73, 0.8, 0.87, 0.93, 1],
  alphas: [
    1, 0.99, 0.96, 0.92, 0.85, 0.77, 0.67, 0.56, 0.44, 0.33, 0.23, 0.15, 0.08, 0.04, 0.01, 0,
  ],
} as const
