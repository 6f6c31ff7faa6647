// What both forms of the plan sheet are made of.
import { Children, Fragment } from 'react'
import type { ReactNode } from 'react'
import { Pressable, View } from 'react-native'
import type { ViewProps } from 'react-native'
import { BrandIcon } from '@/ui/BrandIcon'
import { cn } from '@/ui/classNames'
import { FEED_RING_PRESENTATION as RING } from '@/ui/clip-geometry/clipPresentation'
import { Hairline } from '@/ui/Hairline'
import { pressOpacity } from '@/ui/pressFeedback'
import { Text } from '@/ui/Text'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'

/**
 * The style comes after the spread, so a style from the caller gives way to the corner radius.
 * Padding and colour are changed through className, which cn joins to the defaults.
 */
export function PlanCard({ className, ...view }: ViewProps & { className?: string }) {
  return (
    <View
      {...view}
      className={cn('bg-canvas px-3.5', className)}
      style={{ borderRadius: RING.sheetCardRadius }}
    />
  )
}

/** A card of rows with rules between them. Without a row there is no card. */
export function PlanRows({ children }: { children: ReactNode }) {
  // toArray leaves out null, undefined and booleans, so a row that a caller switches off with &&
  // takes its rule with it: three children of which one is false make two rows and one rule. A
  // fragment counts as a single row, so rows wrapped in one get no rule between them.
  const rows = Children.toArray(children)
  if (rows.length === 0) return null
  return (
    <PlanCard>
      {rows.map((row, index) => (
        <Fragment key={index}>
          {index > 0 && <Hairline />}
          {row}
        </Fragment>
      ))}
    </PlanCard>
  )
}

export type PlanHeroProps = {
  value: number | string
  /** What the number counts. */
  caption: string
  /**
   * Colours the number. The caption follows it for known alone, and is tertiary for the other
   * tones.
   */
  tone: keyof typeof HERO_TONES
  testID?: string
}

/**
 * PlanHeroProps takes its tones from these keys, so a new tone is added here and callers may name
 * it at once.
 */
const HERO_TONES = { known: 'text-known-text', ink: 'text-ink', faint: 'text-ink-quaternary' }
const HERO_TYPE = {
  fontSize: RING.sheetHeroNumberSize,
  lineHeight: RING.sheetHeroNumberLineHeight,
  letterSpacing: RING.sheetHeroNumberTracking,
}

export function PlanHero({ value, caption, tone, testID }: PlanHeroProps) {
  return (
    <View className="flex-row items-baseline gap-1.5">
      <Text
        testID={testID}
        typography="display"
        weight="bold"
        className={cn('tabular-nums', HERO_TONES[tone])}
        style={HERO_TYPE}
      >
        {value}
      </Text>
      <Text
        typography="caption"
        weight="medium"
        className={tone === 'known' ? 'text-known-text' : 'text-ink-tertiary'}
      >
        {caption}
      </Text>
    </View>
  )
}

type PlanLinkRowProps = {
  label: string
  value?: string
  /** How much of the row the value may take. */
  valueWidth?: `${number}%`
  testID: string
  valueTestID?: string
  onPress: () => void
}

/**
 * The label grows and the value may shrink, so a long value is cut to one line within its share of
 * the row. At the default of 52%, a row 300 wide gives the value at most 156.
 */
export function PlanLinkRow(props: PlanLinkRowProps) {
  const { label, value, valueWidth = '52%', testID, valueTestID, onPress } = props
  return (
    <Pressable
      testID={testID}
      role="button"
      onPress={onPress}
      className="min-h-13 flex-row items-center gap-1.5"
      style={({ pressed }) => ({ opacity: pressOpacity({ pressed }) })}
    >
      <Text typography="body" weight="medium" className="grow">
        {label}
      </Text>
      <Text
        testID={valueTestID}
        typography="detail"
        numberOfLines={1}
        className="shrink text-ink-tertiary"
        style={{ maxWidth: valueWidth }}
      >
        {value}
      </Text>
      <BrandIcon
        name="nav.chevron-right"
        size={nativeVisualTokens.settingsCell.accessoryIconSize}
        className="text-ink-tertiary"
        aria-hidden
      />
    </Pressable>
  )
}
