import AsyncStorage from '@react-native-async-storage/async-storage'
import type { KeyValue } from './contract'

export const keyValue: KeyValue = AsyncStorage
