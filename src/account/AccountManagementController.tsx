import { AccountManagement } from './AccountManagementPage'
import { useAccountManagement } from './useAccountManagement'

type Props = { onBack: () => void; onSignOut: () => void }

export function AccountManagementController(exits: Props) {
  return <AccountManagement {...useAccountManagement(exits)} />
}
