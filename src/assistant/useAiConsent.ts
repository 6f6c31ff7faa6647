/*
 * Asks the signed-in learner for consent to the assistant and records the answer on the server and
 * in the query cache. The cache entry is keyed by the owner of the access token. A request reads
 * the record afresh, shows the disclosure in a system alert unless consent is already there, and
 * records only a yes; a withdrawal records a no. Both look again after their waits whether that
 * owner is still signed in, and stop quietly if not.
 */
import { queryOptions, useQueryClient, type QueryClient } from '@tanstack/react-query'
import { useMemo, useSyncExternalStore } from 'react'
import { interfaceLanguage, t } from '@/i18n/translator'
import { aiConsentAction, type AiConsent } from '@/lib/actions/accountCloudActions'
import { errorText } from '@/lib/errors/errorText'
import { accessTokenOwner, subscribeAccessTokenOwner } from '@/lib/http/accessTokens'
import { appApi } from '@/lib/app-api/appApi'
import { openSupportDocument } from '@/lib/supportDocuments'
import { debugFail } from '@/lib/telemetry/debugLog'
import { asRecord, isFilled } from '@/lib/valueChecks'
import { systemAlert } from '@/platform/system-alert'

/** The learner's consent to the assistant. Everything here is about who was signed in when it was drawn. */
export function useAiConsent() {
  const client = useQueryClient()
  const owner = useSyncExternalStore(subscribeAccessTokenOwner, accessTokenOwner)
  return useMemo(() => aiConsentOf(client, owner), [client, owner])
}

/** What the learner is told, in their language where the server has it. */
export function disclosureOf({ disclosure }: AiConsent) {
  return disclosure[interfaceLanguage()] ?? disclosure.en
}

function aiConsentOf(client: QueryClient, owner: string) {
  const query = queryOptions({
    queryKey: ['ai-consent', owner],
    // Decoding belongs to the query, so an invalid record makes the query fail and never enters
    // the cache as data.
    queryFn: async ({ signal }) => decodeConsent(await appApi.getAiConsent(owner, signal)),
    retry: false,
  })
  const isSignedIn = () => accessTokenOwner() === owner

  async function record({ requiredVersion: version }: AiConsent, answer: { accepted: boolean }) {
    const { result } = await aiConsentAction.prepare({ version, owner, ...answer }).confirm()
    const consent = decodeConsent(result)
    // The key holds the owner from the start of the flow, so an answer that arrives after a change
    // of account stays out of the new account's entry.
    client.setQueryData(query.queryKey, consent)
    return consent.accepted
  }

  return {
    query,

    async requestConsent(signal?: AbortSignal): Promise<boolean> {
      // Asked before the fetch, after it and after the alert. An abort doesn't close the alert; a
      // yes tapped afterwards is simply not recorded.
      const isWanted = () => isSignedIn() && !signal?.aborted
      try {
        if (!isWanted()) return false
        // It may have been withdrawn on another device.
        const consent = await client.fetchQuery({ ...query, staleTime: 0 })
        if (!isWanted()) return false
        if (consent.accepted) return true
        const agreed = await askLearner(disclosureOf(consent).consent)
        return agreed && isWanted() && (await record(consent, { accepted: true }))
      } catch (error) {
        // After a change of account the failure concerns nobody present and counts as a no.
        if (isSignedIn()) throw error
        return false
      }
    },

    async withdraw(): Promise<void> {
      if (!isSignedIn()) return
      // A cached record will do here, because only its required version is used.
      const consent = await client.ensureQueryData(query)
      if (isSignedIn()) await record(consent, { accepted: false })
    },
  }
}

function askLearner(disclosure: string): Promise<boolean> {
  return new Promise((answer) => {
    // Reading the policy settles the request as a no, so the learner has to ask again afterwards.
    const readPolicy = () => {
      answer(false)
      openSupportDocument('privacy').catch((error) =>
        debugFail('assistant', 'privacy_document_failed', { reason: errorText(error) }),
      )
    }
    systemAlert(t('使用 AI 讲解'), disclosure, [
      { text: t('暂不使用'), style: 'cancel', onPress: () => answer(false) },
      { text: t('隐私政策'), onPress: readPolicy },
      { text: t('同意并继续'), onPress: () => answer(true) },
    ])
  })
}

/** Nobody may be asked to agree to a text that isn't there. */
function decodeConsent(answer: unknown): AiConsent {
  const { accepted, requiredVersion, disclosure } = asRecord(answer)
  const texts = asRecord(disclosure)
  // English is checked even when it is missing from the texts, because disclosureOf falls back on
  // it.
  const isValid =
    typeof accepted === 'boolean' &&
    isFilled(requiredVersion) &&
    [texts.en, ...Object.values(texts)]
      .map(asRecord)
      .every(({ consent, withdrawal }) => isFilled(consent) && isFilled(withdrawal))
  if (!isValid) throw new Error('Invalid AI consent record.')
  return answer as AiConsent
}
