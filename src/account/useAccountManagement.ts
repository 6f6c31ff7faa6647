import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { appEnvironment } from '@/config/appEnvironment'
import { appleSupportBaseUrl } from '@/config/webSites'
import { interfaceLanguage, t } from '@/i18n/translator'
import { accountBackupRead, backupNoticeText } from '@/lib/commands/accountBackup'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { getAccessToken } from '@/lib/http/accessTokens'
import { httpFetch } from '@/lib/http/httpFetch'
import { useRead } from '@/lib/state/screenBindings'
import { debugFail } from '@/lib/telemetry/debugLog'
import { inAppBrowser } from '@/platform/in-app-browser'
import { signInKit } from '@/platform/sign-in-kit'
import type { KitExternalAccount, KitUser } from '@/platform/sign-in-kit/contract'
import type { AccountManagementProps } from './AccountManagementPage'
import { authenticationErrorMessage } from './accountErrors'
import { useAuth } from './AuthProvider'
import { clearUserData } from './clearAccountData'
import { AccountAlert } from './sign-in/AccountAlert'
import { SIGN_IN_CALLBACK_PATH, type SignInProvider } from './signInOperations'
import { useOneOperation } from './useOneOperation'
import { useReverification } from './useReverification'
import { reasonFrom } from './useSessionBinding'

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
  const owner = JSON.stringify([user?.id ?? null, session?.id ?? null])
  const latestUser = useRef(user)
  useLayoutEffect(() => void (latestUser.current = user), [user])

  const [state, setState] = useState(START)
  const update = (change: Partial<typeof START>) => setState((now) => ({ ...now, ...change }))
  const reverification = useReverification(session, () => update({ code: '' }))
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
    update({ pendingEmailId: address.id, code: '' })
  }

  const verifyEmail = async () => {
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
    update({ editingEmail: false, pendingEmailId: null, emailInput: '', code: '' })
  }

  const connect = async (provider: SignInProvider) => {
    if (!user) return
    const known = accountOf(user, provider)
    const redirectUrl = inAppBrowser.redirectUrl(SIGN_IN_CALLBACK_PATH)
    const strategy = provider === 'google' ? 'oauth_google' : 'oauth_apple'
    const page = await reverification.run(() =>
      known ? known.reauthorize(redirectUrl) : user.linkAccount(strategy, redirectUrl),
    )
    if (!page) throw new LocalizedError('认证请求失败，请稍后重试。')
    const { type } = await inAppBrowser.openAuthSession(page, redirectUrl)
    await reloadSavedProfile()
    if (type === 'success' && !verifiedAccountOf(latestUser.current, provider)) {
      throw new LocalizedError('账号关联未完成，请重试。')
    }
  }

  const unlink = async (provider: SignInProvider) => {
    const current = latestUser.current // the question may have stood there for a while
    const account = accountOf(current, provider)
    if (!current || !account) return
    const others = [...current.emailAddresses, ...current.externalAccounts]
    if (!others.some(({ id, verified }) => verified && id !== account.id)) {
      throw new LocalizedError('请先关联另一种登录方式。')
    }
    await reverification.run(() => account.remove())
    await reloadSavedProfile()
  }

  const deleteAccount = async (usesApple: boolean) => {
    await requestAccountDeletion()
    await clearUserData()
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
          onPress: () => void perform(() => unlink(provider)),
        },
      ]),

    onDelete() {
      const usesApple = accountOf(user, 'apple') !== undefined
      const message = paragraphs(
        t('注销将永久删除账号和学习数据。'),
        usesApple &&
          t(
            '注销后将自动处理 Apple 登录授权撤销；如授权无法自动撤销，可按 Apple 说明手动停止使用。',
          ),
      )
      AccountAlert(t('注销账号'), message, [
        { text: t('取消'), style: 'cancel' },
        {
          text: t('注销账号'),
          style: 'destructive',
          onPress: () => void perform(() => deleteAccount(usesApple)),
        },
      ])
    },
  }
}

function useBackupNotice(owner: string | null) {
  const read = useMemo(() => (owner ? accountBackupRead() : null), [owner])
  return useRead(read).data?.value.notice ?? null
}

function accountOf(user: KitUser | null, provider: SignInProvider): KitExternalAccount | undefined {
  return user?.externalAccounts.find((account) => account.provider === provider)
}

function verifiedAccountOf(user: KitUser | null, provider: SignInProvider) {
  return user?.externalAccounts.find((one) => one.provider === provider && one.verified)
}

/** The service deletes later: all that counts here is that it has accepted to. */
async function requestAccountDeletion(): Promise<void> {
  const token = await getAccessToken()
  const response =
    token &&
    (await httpFetch(`${appEnvironment.apiBaseUrl}/v1/me`, {
      method: 'DELETE',
      headers: { Authorization: `Bearer ${token}` },
    }))
  if (!response || response.status !== 202) throw new LocalizedError('请求失败，请稍后重试。')
}

function confirmDeletion(usesApple: boolean): void {
  const title = t('注销申请已提交')
  const message = t('账号已停止使用，服务端正在删除账号和学习数据。')
  if (!usesApple) return AccountAlert(title, message)
  const aboutApple = t(
    'Apple 登录授权将由服务端自动撤销，暂时失败会重试。如授权仍然存在，或使用的是早期测试版登录，请前往系统设置 → Apple 账户 → 通过 Apple 登录，核对对应应用或开发者后停止使用。同一开发者分组中的其他应用也可能受影响。',
  )
  AccountAlert(title, paragraphs(message, aboutApple), [
    { text: t('查看 Apple 说明'), onPress: () => void openAppleArticle() },
    { text: t('知道了'), style: 'cancel' },
  ])
}

async function openAppleArticle(): Promise<void> {
  const editions: Record<string, string> = { 'zh-CN': 'zh-cn', 'zh-Hant': 'zh-tw' }
  const edition = editions[interfaceLanguage()] ?? 'en-us'
  try {
    await inAppBrowser.openPage(`${appleSupportBaseUrl}/${edition}/102571`)
  } catch (error) {
    debugFail('auth', 'apple_support_document_open_failed', { reason: reasonFrom(error) })
  }
}

function paragraphs(...texts: (string | false)[]): string {
  return texts.filter(Boolean).join('\n\n')
}
