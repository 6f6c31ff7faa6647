import { useState } from 'react'
import type { ReactNode } from 'react'
import { Animated, ScrollView, View } from 'react-native'
import type { ViewProps } from 'react-native'
import { useFeedScreenTier } from '@/feed/controls/screenTier'
import { FeedControls, FeedLayoutProvider } from '@/feed/pager/FeedLayout'
import { useScrollInPage } from '@/feed/pager/useScrollInPage'
import { RiveArtwork } from '@/ui/AnimatedArtwork'
import { cn } from '@/ui/classNames'
import { useGoesOnHere } from '@/ui/useGoesOnHere'
import confetti from '../../../../assets/animations/goal-confetti.riv'
import { Entrance } from './Entrance'
import { LEARN_BATCH_BOUNDARY_LAYOUT as LAYOUT } from './learnBatchBoundaryLayout'

type ClosingPageProps = Omit<ViewProps, 'children'> & {
  header: ReactNode
  /** Draws the fox at a size. */
  mascot: (size: number) => ReactNode
  headline: ReactNode
  card: ReactNode
  dock: ReactNode
  /** A new one lets headline, card and dock enter again. */
  entranceKey: string
  /** Confetti is thrown once for each. */
  confettiKey: string | null
  /** Moves all that stands on the page. */
  offset?: Animated.Value
}

/** The frame of the pages that end a stretch of learning. */
export function ClosingPage(props: ClosingPageProps) {
  const { header, mascot, headline, card, dock, entranceKey, confettiKey, offset, ...page } = props
  const compact = useFeedScreenTier() === 'compact'
  const view = useGoesOnHere()
  const scroll = useScrollInPage()
  return (
    <FeedLayoutProvider>
      <View ref={view} {...page} className="flex-1 overflow-hidden bg-sheet">
        <FeedControls>
          <Animated.View style={{ flex: 1, transform: [{ translateY: offset ?? 0 }] }}>
            {header && <View className="z-10 items-center px-10 pt-1.5">{header}</View>}
            <ScrollView
              {...scroll}
              // While all of it fits, a swipe is for the pager. An iPhone would bounce instead.
              alwaysBounceVertical={false}
              nestedScrollEnabled
              showsVerticalScrollIndicator={false}
              className="flex-1"
              contentContainerClassName={cn(
                'grow justify-center px-5',
                compact ? 'gap-3 pb-1' : 'gap-5 py-3',
              )}
            >
              {/* On a small phone the fox stands beside the headline, or the card would be cut off. */}
              <View className={compact ? 'flex-row items-center gap-3' : 'gap-1'}>
                <View className="items-center">
                  {mascot(compact ? LAYOUT.mascotStageSizeCompact : LAYOUT.mascotStageSize)}
                </View>
                <View className={cn(compact && 'flex-1')}>
                  <Entrance part="headline" runKey={entranceKey}>
                    {headline}
                  </Entrance>
                </View>
              </View>
              <Entrance part="card" runKey={entranceKey}>
                {card}
              </Entrance>
            </ScrollView>
            <Entrance part="dock" runKey={entranceKey}>
              {dock}
            </Entrance>
          </Animated.View>
        </FeedControls>
        {confettiKey !== null && <Confetti key={confettiKey} />}
      </View>
    </FeedLayoutProvider>
  )
}

/** Its last frame is empty, so it may stay. Without a duration it only finishes by failing. */
function Confetti() {
  const [finished, setFinished] = useState(false)
  if (finished) return null
  return (
    <View aria-hidden className="pointer-events-none absolute inset-x-0 top-14 z-20 items-center">
      <RiveArtwork
        source={confetti}
        playing
        onFinish={() => setFinished(true)}
        style={{ width: LAYOUT.confettiWidth, height: LAYOUT.confettiHeight }}
      />
    </View>
  )
}
