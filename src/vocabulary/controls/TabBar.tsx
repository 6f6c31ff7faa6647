import { useState } from 'react'
import { View } from 'react-native'
import { cn } from '@/ui/classNames'
import { Control } from '@/ui/Control'
import { Text } from '@/ui/Text'
import { TabCount } from './TabCount'

export type TabItem<Key extends string> = {
  key: Key
  label: string
  /** Null while it isn't known. A tab without one has no counter. */
  count?: number | null
  accessibilityLabel?: string
}

type TabBarProps<Key extends string> = {
  items: readonly TabItem<Key>[]
  selected: Key
  onChange: (key: Key) => void
  animateCounts?: boolean
  /** Names what is counted. No counter rolls from one scope into another. */
  countScope?: string
}

export function TabBar<Key extends string>({
  items,
  selected,
  onChange,
  animateCounts = false,
  countScope = '',
}: TabBarProps<Key>) {
  const total = items.reduce((sum, { count }) => sum + (count ?? 0), 0)
  const digits = useReservedDigits(String(total).length, countScope)
  return (
    <View role="tablist" className="flex-row border-b-[0.5px] border-rule px-page">
      {items.map((item) => {
        const { key, label, count } = item
        const isSelected = key === selected
        const ink = isSelected ? 'text-ink' : 'text-ink-tertiary'
        return (
          <Control
            key={key}
            role="tab"
            aria-label={spokenLabel(item)}
            aria-selected={isSelected}
            onPress={() => onChange(key)}
            className="h-tab-bar flex-1 flex-row items-center justify-center gap-1"
          >
            <Text
              typography="body"
              weight={isSelected ? 'semibold' : 'medium'}
              numberOfLines={1}
              className={cn('shrink', ink)}
            >
              {label}
            </Text>
            {count !== undefined && (
              <TabCount
                key={countScope}
                testID={`tab-count-${key}`}
                value={count}
                digits={digits}
                animate={animateCounts}
                className={ink}
              />
            )}
            {isSelected && (
              <View className="absolute inset-x-3 bottom-0 h-[2.5px] rounded-full bg-action" />
            )}
          </Control>
        )
      })}
    </View>
  )
}

function spokenLabel({ label, count, accessibilityLabel }: TabItem<string>): string {
  return accessibilityLabel ?? (count === undefined ? label : `${label} ${count ?? '…'}`)
}

/** Within one scope the counters only grow wider, so that a changing count moves no label. */
function useReservedDigits(needed: number, scope: string): number {
  const [held, setHeld] = useState({ scope, digits: needed })
  if (held.scope === scope && held.digits >= needed) return held.digits
  setHeld({ scope, digits: needed })
  return needed
}
