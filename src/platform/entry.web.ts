import '@expo/metro-runtime' // only when it is first does a saved file show in a running page
import './browserFeatures'
// Before the router and the application are evaluated, which the engine's threads needn't wait for.
import './sql/browser/headStart'
import 'expo-router/entry'
import { keepNextTap } from './drag-end/keepNextTap'

document.addEventListener('touchstart', keepNextTap, { passive: true })
