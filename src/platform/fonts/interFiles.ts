import regular from '@expo-google-fonts/inter/400Regular/Inter_400Regular.ttf'
import medium from '@expo-google-fonts/inter/500Medium/Inter_500Medium.ttf'
import semibold from '@expo-google-fonts/inter/600SemiBold/Inter_600SemiBold.ttf'
import bold from '@expo-google-fonts/inter/700Bold/Inter_700Bold.ttf'

/** The packaged files of Inter. Browsers get smaller ones: see the variant. */
export const interFiles = { regular, medium, semibold, bold }
