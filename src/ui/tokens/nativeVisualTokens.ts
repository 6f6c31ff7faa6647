import { clipFeedTokens } from './clipFeedTokens'
import { generalTokens } from './generalTokens'
import { screenTokens } from './screenTokens'

/**
 * What classes can't express: sizes of icons, timings, curves, geometry. Lengths are in points,
 * `…Ms` in milliseconds, colours [red, green, blue, alpha], curves the four values of a cubic Bézier.
 * What differs between light and dark is a theme variable instead.
 */
export const nativeVisualTokens = { ...generalTokens, ...clipFeedTokens, ...screenTokens } as const
