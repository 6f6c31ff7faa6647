import { BrandIcon } from '@/ui/BrandIcon'

export function ClearEmailIcon() {
  return <BrandIcon name="result.wrong" size={16} className="text-ink-quaternary" />
}
