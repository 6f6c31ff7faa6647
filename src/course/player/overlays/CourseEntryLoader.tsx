import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { COURSE_ENTRY_TIMING } from '@/course/content/CourseEntryTransition'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { Image } from '@/platform/image'
import { Text } from '@/ui/Text'
import { useReducedMotion } from '@/ui/useReducedMotion'
import loop from '../../../../assets/course-entry/fox-phone-loop.webp'
import poster from '../../../../assets/course-entry/fox-phone-poster.webp'

export const COURSE_ENTRY_ARTWORK = { loop, poster, width: 246, height: 177, labelLineHeight: 25 }

const FADE_CURVE = Easing.bezier(0.25, 0.1, 0.25, 1)

/** Covers the screen while a lesson opens. With `fast` it is blank, and only fades away. */
export function CourseEntryLoader({ leaving, fast = false }: { leaving: boolean; fast?: boolean }) {
  useTranslation()
  const still = useReducedMotion({ assumed: false })
  const [opacity] = useState(() => new Animated.Value(still || fast ? 1 : 0))
  useEffect(() => {
    const { fadeIn, fadeOut } = COURSE_ENTRY_TIMING
    const fade = Animated.timing(opacity, {
      toValue: leaving ? 0 : 1,
      duration: still ? 0 : leaving ? fadeOut : fadeIn,
      easing: FADE_CURVE,
      isInteraction: false,
      useNativeDriver,
    })
    fade.start()
    return () => fade.stop()
  }, [opacity, leaving, still])

  const announced = {
    accessible: true,
    role: 'progressbar',
    'aria-modal': true,
    'aria-busy': true,
    'aria-label': t('加载中…'),
  } as const
  return (
    <Animated.View
      testID="course-entry-loader"
      style={[StyleSheet.absoluteFill, { opacity, pointerEvents: leaving ? 'none' : 'auto' }]}
      {...(leaving ? { 'aria-hidden': true } : announced)}
    >
      <View className="flex-1 items-center justify-center gap-6 bg-sheet px-page">
        {!fast && (
          <>
            <Artwork still={still} />
            <Text
              typography="title"
              weight="bold"
              className="text-ink-tertiary"
              style={styles.label}
            >
              {t('加载中…')}
            </Text>
          </>
        )}
      </View>
    </Animated.View>
  )
}

function Artwork({ still }: { still: boolean }) {
  const [moving, setMoving] = useState(false)
  return (
    <View aria-hidden style={styles.artwork}>
      {(still || !moving) && (
        <Image source={poster} fit="contain" style={StyleSheet.absoluteFill} />
      )}
      {!still && (
        <Image
          source={loop}
          fit="contain"
          style={StyleSheet.absoluteFill}
          onDisplay={() => setMoving(true)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  artwork: {
    width: COURSE_ENTRY_ARTWORK.width,
    maxWidth: '100%',
    height: COURSE_ENTRY_ARTWORK.height,
  },
  label: { lineHeight: COURSE_ENTRY_ARTWORK.labelLineHeight },
})
