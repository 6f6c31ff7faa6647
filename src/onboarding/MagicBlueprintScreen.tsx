import { MagicBlueprintRedesignScreen } from './deck/MagicBlueprintRedesignScreen'
import type { MagicBlueprintRedesignScreenProps } from './deck/MagicBlueprintRedesignScreen'

/** The plan as the questionnaire's last step: it promises no reminder that the learner hasn't allowed. */
export function MagicBlueprintScreen({
  locale = 'en',
  notificationsEnabled = false,
  ...rest
}: MagicBlueprintRedesignScreenProps) {
  return (
    <MagicBlueprintRedesignScreen
      locale={locale}
      notificationsEnabled={notificationsEnabled}
      {...rest}
    />
  )
}
