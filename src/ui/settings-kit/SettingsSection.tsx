import { Children, Fragment, isValidElement } from 'react'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Text } from '@/ui/Text'
import { cn } from '@/ui/classNames'

export type SettingsSectionProps = {
  title?: string
  /** The question to which the rows are the possible answers. */
  question?: string
  tone?: 'card' | 'soft' | 'legacy'
  /** Where dividers begin: at the edge, or under the labels of rows with icons. */
  dividerInset?: 'edge' | 'tile-icon' | 'bare-icon'
  children?: ReactNode
}

const BOXES = {
  card: 'rounded-group border-[0.5px] border-card-rim bg-canvas py-1 shadow-card',
  soft: 'rounded-group bg-fill py-1',
  legacy: '-mx-cell-group-inset rounded-group bg-canvas py-cell-group-block',
}

const DIVIDERS = {
  edge: 'ml-cell-inset h-[0.5px]',
  'tile-icon': 'ml-[58px] h-[0.5px]',
  'bare-icon': 'ml-[50px] h-[0.5px]',
}

export function SettingsSection({
  title,
  question,
  tone = 'card',
  dividerInset = 'edge',
  children,
}: SettingsSectionProps) {
  const rows = Children.toArray(children)
  if (rows.length === 0) return null
  const divider = tone === 'legacy' ? 'mx-cell-inset h-px' : DIVIDERS[dividerInset]
  return (
    <View className="gap-2">
      {title !== undefined && (
        <Text typography="caption" weight="semibold" className="px-2 text-ink-tertiary">
          {title}
        </Text>
      )}
      <View
        {...(question !== undefined && { role: 'radiogroup', 'aria-label': question })}
        className={cn('overflow-hidden', BOXES[tone])}
      >
        {rows.map((child, index) => (
          // By its own key, so that a row which comes or goes leaves the others as they are.
          <Fragment key={isValidElement(child) ? child.key : index}>
            {index > 0 && <View className={cn('bg-rule', divider)} />}
            {child}
          </Fragment>
        ))}
      </View>
    </View>
  )
}
