/*
 * Draws a row of dots for the pages of a group and lets the learner jump to one. `scalingDots`
 * works out from the position which dots exist, how each looks, how wide the window is and how far
 * the row is shifted; the code here draws that and animates the shift. A word card, when there is
 * one, gets a slot of its own before the window and doesn't slide with the dots. The selection
 * isn't kept here: a press reports an index, and the row moves once a new `activeIndex` comes in.
 */
import { memo, useEffect, useState } from 'react'
import type { ReactNode } from 'react'
import { Animated, Pressable, View } from 'react-native'
import type { DimensionValue } from 'react-native'
import { useClipLightBackdrop } from '@/ui/clip-geometry/ClipLightBackdrop'
import { t, useTranslation } from '@/i18n/translator'
import { useNativeDriver } from '@/platform/animation-driver'
import { cn } from '@/ui/classNames'
import { SCALING_DOTS_PRESENTATION as DOTS } from '@/ui/clip-geometry/clipPresentation'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { useReducedMotion } from '@/ui/useReducedMotion'
import { scalingDots } from './scalingDots'
import type { DotState, DotsPosition } from './scalingDots'

export type ScalingDotsWindowProps = DotsPosition & {
  top: DimensionValue
  /**
   * Added to `top` as a margin, so `top` can be a percentage and still be moved by a fixed
   * distance.
   */
  topOffset?: number
  /** Gets the index of a page in its group. Without it nothing can be pressed. */
  onSelect?: (index: number) => void
  /** A hint that stands with the dots. */
  whisper?: ReactNode
}

const tokens = nativeVisualTokens.scalingDots
/**
 * Equal sides make a circle only with the radius that `Dot` adds.
 */
const circle = (size: number, opacity: number) => ({ width: size, height: size, opacity })
/**
 * `satisfies` makes the type check fail when a state has no look, so `Dot` can index this without
 * a fallback.
 */
const LOOKS = {
  active: {
    width: DOTS.activePillWidth,
    height: DOTS.activePillHeight,
    opacity: tokens.activeOpacity,
  },
  full: circle(DOTS.fullSize, tokens.fullOpacity),
  mid: circle(DOTS.midSize, tokens.midOpacity),
  edge: circle(DOTS.edgeSize, tokens.edgeOpacity),
  hidden: circle(DOTS.hiddenSize, tokens.hiddenOpacity),
} satisfies Record<DotState, object>

/** Where a page stands among the clips of its word. Five dots at most; the row slides behind them. */
export const ScalingDotsWindow = memo(function ScalingDotsWindow(props: ScalingDotsWindowProps) {
  const { total, activeIndex, hasLeadingCard, top, topOffset = 0, onSelect, whisper } = props
  useTranslation()
  // Decides only where the whisper stands: beneath the row on a light backdrop, otherwise to the
  // right of the window. It is positioned absolutely in both cases, so it doesn't push the dots
  // aside.
  const isLight = useClipLightBackdrop()
  const { dots, shift, windowWidth } = scalingDots(props)
  // Negative, because the row moves left to bring later dots into the window: a shift of 20 puts
  // it at -20.
  const translateX = useSlide(-shift)
  // Stands after the hooks, since React needs the same ones at each render and `total` can change
  // while this is mounted. A single page has nothing to choose from.
  if (total <= 1) return null

  // The label counts from 1 over the whole group, a card included: index 1 of 3 is read as 2 / 3.
  return (
    <View
      testID="scaling-dots-bar"
      role="tablist"
      aria-label={t('同词例句切换（第 {{current}} / {{total}} 条）', {
        current: activeIndex + 1,
        total,
      })}
      className="pointer-events-box-none absolute right-0 left-0 flex-row items-center justify-center gap-1.5"
      style={{ top, marginTop: topOffset, height: DOTS.height }}
    >
      {hasLeadingCard && <CardSlot selected={activeIndex === 0} onSelect={onSelect} />}
      <View className="pointer-events-box-none justify-center">
        <View
          testID="scaling-dots-window"
          className="overflow-hidden"
          style={{ width: windowWidth, height: DOTS.height }}
        >
          <Animated.View style={{ flexDirection: 'row', transform: [{ translateX }] }}>
            {dots.map((dot, index) => (
              <Dot key={dot.page} {...dot} number={index + 1} onSelect={onSelect} />
            ))}
          </Animated.View>
        </View>
        {whisper && !isLight && (
          <View
            className="pointer-events-box-none absolute w-48 items-start"
            style={{ left: windowWidth + DOTS.whisperGap }}
          >
            {whisper}
          </View>
        )}
      </View>
      {whisper && isLight && (
        <View
          className="pointer-events-box-none absolute right-0 left-0 items-center"
          style={{ top: DOTS.height }}
        >
          {whisper}
        </View>
      )}
    </View>
  )
})

type Selecting = Pick<ScalingDotsWindowProps, 'onSelect'>
/**
 * `page` is the index that a press reports; `number` is the place among the dots, counted from 1,
 * and is used only in the label.
 */
type DotProps = Selecting & { page: number; number: number; state: DotState }

/**
 * The slot, not the visible dot, sets the area for a press and the dot's share of the row, so a
 * small dot takes as much room as a full one. Hidden dots can't be pressed, and a press on the
 * active one does nothing.
 */
function Dot({ page, number, state, onSelect }: DotProps) {
  const isActive = state === 'active'
  return (
    <Pressable
      testID={`scaling-dot-${page}`}
      role="tab"
      aria-label={t('第 {{index}} 条例句', { index: number })}
      aria-selected={isActive}
      disabled={state === 'hidden' || !onSelect}
      onPress={() => isActive || onSelect?.(page)}
      className="items-center justify-center"
      style={{ width: isActive ? DOTS.activeSlotWidth : DOTS.slotWidth, height: DOTS.height }}
    >
      <View
        className={isActive ? 'bg-action' : 'bg-ink-quaternary'}
        style={[LOOKS[state], { borderRadius: tokens.pillRadius }]}
      />
    </Pressable>
  )
}

/**
 * The card is the first page of its group, so a press reports 0, unless it is already selected.
 * The thin line after it parts it from the dots.
 */
function CardSlot({ selected, onSelect }: Selecting & { selected: boolean }) {
  return (
    <>
      <Pressable
        testID="scaling-dot-card"
        role="tab"
        aria-label={t('标准词卡')}
        aria-selected={selected}
        disabled={!onSelect}
        onPress={() => selected || onSelect?.(0)}
        className="items-center justify-center"
        style={{ width: DOTS.height, height: DOTS.height }}
      >
        <View
          className={cn(
            'h-[9px] w-[13px] items-center justify-center rounded-thumb border-[1.5px]',
            selected ? 'border-action bg-action' : 'border-ink-quaternary',
          )}
        >
          <View
            className={cn(
              'h-[1.5px] w-[5px] rounded-full',
              selected ? 'bg-action-foreground' : 'bg-ink-quaternary',
            )}
          />
        </View>
      </Pressable>
      <View className="h-[9px] w-px bg-rule" />
    </>
  )
}

function useSlide(toValue: number): Animated.Value {
  const reduced = useReducedMotion({ assumed: true })
  // Created once, at the first position, so the row appears in place and slides only on later
  // changes.
  const [offset] = useState(() => new Animated.Value(toValue))
  useEffect(() => {
    // Jumps without an animation, so there is nothing to stop later.
    if (reduced) return offset.setValue(toValue)
    const duration = tokens.trackTransitionMs
    const slide = Animated.timing(offset, { toValue, duration, useNativeDriver })
    slide.start()
    // Runs before the next slide starts and on unmount. A stopped value stays where it is, so a
    // quick second move goes on from there instead of jumping.
    return () => slide.stop()
  }, [offset, reduced, toValue])
  return offset
}
