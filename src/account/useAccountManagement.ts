/*
 * Keeps the account page's state and turns its presses into calls on the signed-in user, the
 * in-app browser and the deletion request. Account operations go through `perform`, which admits
 * one at a time and writes busy and error into the state. Inside it, changes to the user go
 * through `reverification.run`, which can hold them until a code is verified; that check therefore
 * runs beside `perform`. Verifying an address, linking and unlinking read the profile again, and
 * `latestUser` lets code that has waited see the user of the latest render.
 */
import { useLayoutEffect, useMemo, useRef } from 'react'
import { t } from '@/i18n/translator'
import { accountBackupRead, backupNoticeText } from '@/lib/actions/accountBackup'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { useRead } from '@/lib/state/screenBindings'
import { useUnfinished } from '@/lib/session/sessionMemory'
import { inAppBrowser } from '@/platform/in-app-browser'
import { signInKit } from '@/platform/sign-in-kit'
import type { KitExternalAccount, KitUser } from '@/platform/sign-in-kit/contract'
import { askForDeletion, confirmDeletion, requestAccountDeletion } from './accountDeletion'
import type { AccountManagementProps } from './AccountManagementPage'
import { authenticationErrorMessage } from './accountErrors'
import { useAuth } from './AuthProvider'
import { clearDeletedAccount } from './deletionNote'
import { AccountAlert } from './sign-in/AccountAlert'
import { SIGN_IN_CALLBACK_PATH, type SignInProvider } from './signInOperations'
import { useOneOperation } from './useOneOperation'
import { useReverification } from './useReverification'

const PROVIDERS = ['google', 'apple'] as const

const START = {
  busy: false,
  error: null as string | null,
  editingEmail: false,
  emailInput: '',
  code: '',
  /** The new address that waits for its code. */
  pendingEmailId: null as string | null,
}

type Exits = { onBack: () => void; onSignOut: () => void }

/** The account page's state, and what its buttons do, one thing at a time. */
export function useAccountManagement({ onBack, onSignOut }: Exits): AccountManagementProps {
  const { user, session } = signInKit.useSignInKit()
  const { profile, signOut } = useAuth()
  // Names the user and session together, as in '["user_1","sess_1"]', so a change of either gives
  // a new owner.
  const owner = JSON.stringify([user?.id ?? null, session?.id ?? null])
  const latestUser = useRef(user)
  // Set on commit, before ordinary effects run. `void` keeps the assigned user from being returned
  // as a cleanup function.
  useLayoutEffect(() => void (latestUser.current = user), [user])

  // Input left behind comes back without busy and error, because the operation they belonged to
  // isn't running in this page.
  const [state, setState] = useUnfinished(
    'account-management',
    () => START,
    (left) => ({ ...left, error: null, busy: false }),
  )
  // Merges into the newest state, so a step that finishes late doesn't undo what was typed
  // meanwhile.
  const update = (change: Partial<typeof START>) => setState((now) => ({ ...now, ...change }))
  // The proof and the new address share one code field, so a code meant for one must not linger
  // for the other.
  const reverification = useReverification(session, () => update({ code: '' }))
  // The reason a proof couldn't begin goes first: the error that arrives here then comes merely
  // from the cancelled call.
  const { run: perform } = useOneOperation(
    update,
    (error) =>
      reverification.takeFailureText() ??
      authenticationErrorMessage(error, '请求失败，请稍后重试。'),
  )
  const backupNotice = useBackupNotice(user && session ? owner : null)

  const reloadSavedProfile = () => profile.userSaved(owner) ?? profile.reload(owner)

  const sendEmail = async () => {
    if (!user) return
    const newAddress = state.emailInput.trim().toLowerCase()
    const address = await reverification.run(() => user.addEmailAddress(newAddress))
    if (!address) return
    await address.sendCode()
    // Set after the code was sent, so a failed sending doesn't open the step that asks for it.
    update({ pendingEmailId: address.id, code: '' })
  }

  const verifyEmail = async () => {
    // Brings `verified` up to date before it is tested; `user` would still be the one from the
    // render of the press.
    await profile.reload(owner)
    const current = latestUser.current
    const address = current?.emailAddresses.find(({ id }) => id === state.pendingEmailId)
    if (!current || !address) throw new LocalizedError('请先重新获取邮箱验证码。')
    // Verified already when only the step after it failed: its code can't be used a second time.
    if (!address.verified && !(await address.verifyCode(state.code))) {
      throw new LocalizedError('验证码不正确，请重新输入。')
    }
    await reverification.run(() => current.setPrimaryEmailAddress(address.id))
    await reloadSavedProfile()
    // Comes last, so a failure in an earlier step keeps the form and the pending address for
    // another try.
    update({ editingEmail: false, pendingEmailId: null, emailInput: '', code: '' })
  }

  const connect = async (provider: SignInProvider) => {
    if (!user) return
    // Finds unverified accounts too, so an unfinished link is continued rather than added a second
    // time.
    const known = accountOf(user, provider)
    const redirectUrl = inAppBrowser.redirectUrl(SIGN_IN_CALLBACK_PATH)
    const page = await reverification.run(() =>
      known ? known.reauthorize(redirectUrl) : user.linkAccount(`oauth_${provider}`, redirectUrl),
    )
    if (!page) throw new LocalizedError('认证请求失败，请稍后重试。')
    const { type } = await inAppBrowser.openAuthSession(page, redirectUrl)
    // Read again however the browser page ended, but a missing link is an error just when it
    // reported success.
    await reloadSavedProfile()
    if (type === 'success' && !verifiedAccountOf(latestUser.current, provider)) {
      throw new LocalizedError('账号关联未完成，请重试。')
    }
  }

  const unlink = async (provider: SignInProvider) => {
    const current = latestUser.current // the question may have stood there for a while
    const account = accountOf(current, provider)
    if (!current || !account) return
    // Addresses and accounts count alike, if verified. With a verified Google and an unverified
    // Apple account alone, removing Google is refused.
    const others = [...current.emailAddresses, ...current.externalAccounts]
    if (!others.some(({ id, verified }) => verified && id !== account.id)) {
      throw new LocalizedError('请先关联另一种登录方式。')
    }
    await reverification.run(() => account.remove())
    await reloadSavedProfile()
  }

  const deleteAccount = async (usesApple: boolean) => {
    // The order matters: a request that throws leaves the device and session untouched, and the
    // confirmation waits for both to be dealt with.
    await clearDeletedAccount(await requestAccountDeletion())
    await signOut()
    confirmDeletion(usesApple)
  }

  return {
    email: user?.primaryEmailAddress ?? '',
    backupNotice: backupNoticeText(backupNotice),
    backupNeedsSignIn: backupNotice === 'sign-in',
    providers: PROVIDERS.map((provider) => {
      const account = verifiedAccountOf(user, provider)
      return { provider, linked: account !== undefined, label: account?.emailAddress ?? '' }
    }),
    busy: state.busy,
    error: state.error,
    emailInput: state.emailInput,
    code: state.code,
    reverifying: reverification.reverifying,
    editingEmail: state.editingEmail,
    verifyingEmail: state.pendingEmailId !== null,
    onOpenEmail: () => update({ editingEmail: true }),
    // Hides the form but keeps the typed address and the pending id, so reopening it goes on where
    // it stopped.
    onCloseEmail: () => update({ editingEmail: false }),
    onEmail: (emailInput) => update({ emailInput }),
    onCode: (code) => update({ code }),
    onBack,
    onSignOut: () => onSignOut(),
    onSendEmail: () => void perform(sendEmail),
    onVerifyEmail: () => void perform(verifyEmail),
    onConnect: (provider) => void perform(() => connect(provider)),
    onCancelVerification: reverification.cancel,

    // Not through `perform`: the operation that waits for it is still running there.
    onVerifySession: () =>
      void reverification
        .verify(state.code)
        .catch((error) => update({ error: authenticationErrorMessage(error) })),

    onUnlink: (provider) =>
      AccountAlert(t('解除账号关联'), t('解除后将不能再用此方式登录。'), [
        { text: t('取消'), style: 'cancel' },
        {
          text: t('解除关联'),
          style: 'destructive',
          // The operation starts with this button, so an open question doesn't block other
          // presses.
          onPress: () => void perform(() => unlink(provider)),
        },
      ]),

    onDelete() {
      // Worked out before the question, as the user may be gone when the confirmation needs it.
      const usesApple = accountOf(user, 'apple') !== undefined
      askForDeletion(usesApple, () => void perform(() => deleteAccount(usesApple)))
    },
  }
}

function useBackupNotice(owner: string | null) {
  // Kept for as long as the owner stays the same, so a render doesn't start a new read.
  const read = useMemo(() => (owner ? accountBackupRead() : null), [owner])
  return useRead(read).data?.value.notice ?? null
}

function accountOf(user: KitUser | null, provider: SignInProvider): KitExternalAccount | undefined {
  return user?.externalAccounts.find((account) => account.provider === provider)
}

function verifiedAccountOf(user: KitUser | null, provider: SignInProvider) {
  return user?.externalAccounts.find((one) => one.provider === provider && one.verified)
}
