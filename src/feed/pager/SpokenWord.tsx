import { createContext, use, useEffect, useState } from 'react'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '@/ui/Text'

type SpokenWord = { word: string; meaning: string | undefined }

const SayContext = createContext<(spoken: SpokenWord) => void>(() => {})

/** Tells a screen reader which word has come. It speaks of what changes in a place, not of a new place. */
export function SpokenWordProvider({ children }: { children: ReactNode }) {
  const [spoken, say] = useState<SpokenWord>()
  return (
    <SayContext value={say}>
      {children}
      <View testID="spoken-word" aria-live="polite" style={styles.unseen}>
        {spoken && (
          <Text key={`${spoken.word} ${spoken.meaning}`}>
            <Text language="ja">{spoken.word}</Text> {spoken.meaning}
          </Text>
        )}
      </View>
    </SayContext>
  )
}

/** For the page in view, once it is at rest. */
export function useSpokenWord(isInView: boolean, word: string, meaning: string | undefined): void {
  const say = use(SayContext)
  useEffect(() => {
    if (isInView) say({ word, meaning })
  }, [say, isInView, word, meaning])
}

const styles = StyleSheet.create({
  unseen: {
    position: 'absolute',
    top: 0,
    width: 1,
    height: 1,
    overflow: 'hidden',
    opacity: 0,
    pointerEvents: 'none',
  },
})
