import { SafeAreaView as PlatformSafeAreaView } from 'react-native-safe-area-context'
import { withUniwind } from 'uniwind'

/** Keeps its content clear of notches and system bars, and takes class names like any view. */
export const SafeAreaView = withUniwind(PlatformSafeAreaView)
