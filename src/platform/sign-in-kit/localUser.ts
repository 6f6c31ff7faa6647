import type {
  AuthUser,
  EmailAddress,
  ExternalAccount,
  SessionGrant,
  SessionVerification,
} from '../../../local-services/authProtocol'
import type { KitEmailAddress, KitExternalAccount, KitSession, KitUser } from './contract'
import type { LocalLogin } from './localLogin'

export function localSession(service: LocalLogin, { session, user }: SessionGrant): KitSession {
  const { id, userId } = session
  return {
    id,
    userId,
    externalUserId: user.externalId,
    getToken: (options) => service.getToken(id, options),
    async startVerification(level) {
      const path = '/session/verification'
      const verification = await service.request<SessionVerification>('POST', path, { level })
      return verification.supportedFirstFactors
    },
    sendVerificationCode: (emailAddressId) =>
      service.request('POST', '/session/verification/send-code', { emailAddressId }),
    async verifyCode(code) {
      const path = '/session/verification/verify-code'
      return (await service.request<SessionVerification>('POST', path, { code })).status
    },
  }
}

/** Tells of the newest record, also when it came after this one. */
export function localUser(service: LocalLogin, record: AuthUser): KitUser {
  const latest = () => {
    const current = service.current()?.user
    return current?.id === record.id ? current : record
  }
  return {
    id: record.id,
    get primaryEmailAddress() {
      const { emailAddresses, primaryEmailAddressId } = latest()
      return emailAddresses.find(({ id }) => id === primaryEmailAddressId)?.emailAddress ?? null
    },
    get updatedAt() {
      return latest().updatedAt
    },
    firstName: null, // this service knows neither names nor pictures
    imageUrl: null,
    get emailAddresses() {
      return latest().emailAddresses.map((address) => localEmailAddress(service, address))
    },
    get externalAccounts() {
      return latest().externalAccounts.map((account) => localAccount(service, account))
    },
    async reload() {
      await service.refresh()
      return service.current()?.user.id ?? null
    },
    addEmailAddress: async (emailAddress) =>
      localEmailAddress(
        service,
        await service.change<EmailAddress>('POST', '/user/email-addresses', { emailAddress }),
      ),
    async setPrimaryEmailAddress(primaryEmailAddressId) {
      await service.change('PATCH', '/user', { primaryEmailAddressId })
    },
    linkAccount: async (strategy, redirectUrl) =>
      consentPage(
        await service.change<ExternalAccount>('POST', '/user/external-accounts', {
          strategy,
          redirectUrl,
        }),
      ),
  }
}

function localEmailAddress(
  service: LocalLogin,
  { id, verification }: EmailAddress,
): KitEmailAddress {
  const path = `/user/email-addresses/${id}`
  return {
    id,
    verified: verification.status === 'verified',
    sendCode: () => service.request('POST', `${path}/send-code`),
    async verifyCode(code) {
      const address = await service.change<EmailAddress>('POST', `${path}/verify-code`, { code })
      return address.verification.status === 'verified'
    },
  }
}

function localAccount(service: LocalLogin, account: ExternalAccount): KitExternalAccount {
  const path = `/user/external-accounts/${account.id}`
  return {
    id: account.id,
    provider: account.provider,
    verified: account.verification.status === 'verified',
    emailAddress: account.emailAddress,
    reauthorize: async (redirectUrl) =>
      consentPage(
        await service.change<ExternalAccount>('POST', `${path}/reauthorize`, { redirectUrl }),
      ),
    remove: () => service.change('DELETE', path),
  }
}

function consentPage({ verification }: ExternalAccount): string | null {
  return verification.authorizationUrl ?? null
}
