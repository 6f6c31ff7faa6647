import { BrandIcon, type BrandIconName } from '@/ui/BrandIcon'
import { Button } from '@/ui/Button'
import { authenticationStyles } from './authenticationStyles'

type Props = {
  icon: BrandIconName
  size?: number
  label: string
  disabled: boolean
  onPress: () => void
}

export function RoundButton({ icon, size = 20, label, disabled, onPress }: Props) {
  return (
    <Button
      variant="plain"
      size="content"
      aria-label={label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      className={authenticationStyles.roundButton}
    >
      <BrandIcon name={icon} size={size} />
    </Button>
  )
}
