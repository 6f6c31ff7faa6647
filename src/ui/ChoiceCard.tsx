import { Card } from 'heroui-native/card'
import { Pressable } from 'react-native'
import { useTranslation } from '@/i18n/translator'
import { cn } from './classNames'

/** One option of a list from which a single one is chosen. */
export function ChoiceCard({
  title,
  description,
  selected = false,
  disabled = false,
  onPress,
}: {
  title: string
  description?: string
  selected?: boolean
  disabled?: boolean
  onPress: () => void
}) {
  useTranslation()
  return (
    <Pressable
      role="radio"
      aria-checked={selected}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
    >
      <Card
        variant={selected ? 'secondary' : 'default'}
        className={cn('rounded-group', disabled && 'opacity-disabled-muted')}
      >
        <Card.Body className="gap-1">
          <Card.Title>{title}</Card.Title>
          {description !== undefined && <Card.Description>{description}</Card.Description>}
        </Card.Body>
      </Card>
    </Pressable>
  )
}
