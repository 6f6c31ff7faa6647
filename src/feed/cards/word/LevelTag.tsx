import { Text } from '@/ui/Text'

export function LevelTag({ tag }: { tag: string | undefined }) {
  if (tag === undefined) return null
  return (
    <Text typography="caption" weight="semibold" className="text-learning">
      {tag}
    </Text>
  )
}
