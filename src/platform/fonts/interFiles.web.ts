import regular from '../../../assets/fonts/Inter_400Regular.woff2'
import medium from '../../../assets/fonts/Inter_500Medium.woff2'
import semibold from '../../../assets/fonts/Inter_600SemiBold.woff2'
import bold from '../../../assets/fonts/Inter_700Bold.woff2'

/** Latin letters only, a fifth of the whole files. `scripts/cut-fonts.ts` makes them. */
export const interFiles = { regular, medium, semibold, bold }
