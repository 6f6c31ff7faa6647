import type { AccountManagementProps } from './AccountManagementPage'

const nothing = () => {}

/** What a learner with one linked account sees. For the gallery and for tests. */
export const accountPage: AccountManagementProps = {
  email: 'learner@example.com',
  backupNotice: null,
  backupNeedsSignIn: false,
  providers: [
    { provider: 'google', linked: true, label: 'fox@gmail.com' },
    { provider: 'apple', linked: false, label: '' },
  ],
  busy: false,
  error: null,
  emailInput: '',
  code: '',
  verifyingEmail: false,
  reverifying: false,
  editingEmail: false,
  onOpenEmail: nothing,
  onCloseEmail: nothing,
  onEmail: nothing,
  onCode: nothing,
  onBack: nothing,
  onSignOut: nothing,
  onConnect: nothing,
  onUnlink: nothing,
  onSendEmail: nothing,
  onVerifyEmail: nothing,
  onVerifySession: nothing,
  onCancelVerification: nothing,
  onDelete: nothing,
}
