import { appEnvironment } from '@/config/appEnvironment'
import { appleSupportBaseUrl } from '@/config/webSites'
import { interfaceLanguage, t } from '@/i18n/translator'
import { LocalizedError } from '@/lib/errors/errorMessage'
import { requireNetwork } from '@/lib/errors/requestErrors'
import { currentAccountId, getAccessToken } from '@/lib/http/accessTokens'
import { httpFetch } from '@/lib/http/httpFetch'
import { debugFail } from '@/lib/telemetry/debugLog'
import { inAppBrowser } from '@/platform/in-app-browser'
import { forgetDeletion, noteDeletion } from './deletionNote'
import { AccountAlert } from './sign-in/AccountAlert'
import { reasonFrom } from './useSessionBinding'

export function askForDeletion(usesApple: boolean, onConfirm: () => void): void {
  const message = paragraphs(
    t('注销将永久删除账号和学习数据。'),
    usesApple &&
      t('注销后将自动处理 Apple 登录授权撤销；如授权无法自动撤销，可按 Apple 说明手动停止使用。'),
  )
  AccountAlert(t('注销账号'), message, [
    { text: t('取消'), style: 'cancel' },
    { text: t('注销账号'), style: 'destructive', onPress: onConfirm },
  ])
}

/**
 * Resolves to the account's id. The service deletes later: all that counts here is that it has accepted
 * to, also if only an earlier request has told it.
 */
export async function requestAccountDeletion(): Promise<string> {
  const accountId = currentAccountId()
  const token = await getAccessToken()
  if (!token || !accountId) throw new LocalizedError('请求失败，请稍后重试。')
  requireNetwork() // what is never sent needs no note
  const wasAsked = await noteDeletion(accountId)
  let status = await sendDeletion(token)
  if (status === 401 && wasAsked) {
    // A deleted account answers 401 to every token, a living one only to a token that has run out.
    const newToken = await getAccessToken({ skipCache: true })
    if (newToken) status = await sendDeletion(newToken)
    if (status === 401 && newToken) return accountId
  }
  if (status === 202) return accountId
  const mayBeDeleted = status >= 500 || (status === 401 && wasAsked)
  if (!mayBeDeleted) await forgetDeletion()
  throw new LocalizedError('请求失败，请稍后重试。')
}

async function sendDeletion(token: string): Promise<number> {
  const { status } = await httpFetch(`${appEnvironment.apiBaseUrl}/v1/me`, {
    method: 'DELETE',
    headers: { Authorization: `Bearer ${token}` },
  })
  return status
}

export function confirmDeletion(usesApple: boolean): void {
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
