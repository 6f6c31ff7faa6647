export const profileHeaderLayout = {
  /** Above the header, in addition to what the screen's own edge takes. */
  extraTop: 35,
  /** Below the header: this share of the window's width, within these bounds. */
  artBottomRatio: 0.0875,
  minArtBottom: 26,
  maxArtBottom: 34,
  /** How far below the header the picture has faded into the page. */
  artFadeBleed: 22,
  /** How much of the page's colour covers the picture, from top (0) to bottom (1). */
  artFadeStops: [
    [0.64, 0],
    [0.7, 0.03],
    [0.75, 0.09],
    [0.8, 0.21],
    [0.85, 0.4],
    [0.89, 0.6],
    [0.93, 0.81],
    [0.97, 0.95],
    [1, 1],
  ],
  statsGap: 12,
  statsBottom: 11,
  /** The sky that shows when the page is pulled down, as a share of the page's height. */
  skyOverscanRatio: 0.5,
} as const
