import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Image } from '@/platform/image'
import readingFox from '../../assets/course-exit/bookmark-fox.png'
import { Text } from './Text'

/** The fox with one sentence, where a page has nothing else to show. */
export function FoxNote({ text, children }: { text: string; children?: ReactNode }) {
  return (
    <View className="items-center gap-5 px-6 py-8">
      <View className="size-36" aria-hidden>
        <Image source={readingFox} fit="contain" style={StyleSheet.absoluteFill} />
      </View>
      <Text typography="body" className="max-w-72 text-center text-ink-secondary">
        {text}
      </Text>
      {children}
    </View>
  )
}
