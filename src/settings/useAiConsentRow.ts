/*
 * Turns the assistant's consent into props for one settings row. A press asks for consent if there
 * is none and otherwise opens an alert, whose destructive button withdraws it. Both ways go
 * through one mutation, so they share the busy flag and the failure dialog.
 */
import { useMutation, useQuery } from '@tanstack/react-query'
import { disclosureOf, useAiConsent } from '@/assistant/useAiConsent'
import { t } from '@/i18n/translator'
import { systemAlert } from '@/platform/system-alert'
import { showFailure } from '@/ui/failure-dialog/failureDialog'
import type { AccountSettingsProps } from './AccountSettings'

/** The row that asks for the learner's consent to the assistant, or withdraws it. */
export function useAiConsentRow(): Pick<
  AccountSettingsProps,
  'aiConsent' | 'aiConsentBusy' | 'onAiConsent'
> {
  const { query, requestConsent, withdraw } = useAiConsent()
  const { data: consent } = useQuery(query)
  const change = useMutation({
    // True withdraws and false asks. The result is dropped, so both ways have the same type.
    mutationFn: async (withdrawing: boolean) =>
      void (await (withdrawing ? withdraw() : requestConsent())),
    onError: (_error, withdrawing) =>
      showFailure({
        title: t('授权设置未能保存'),
        retryLabel: t('重试保存'),
        // Consent is given in its own dialog only, never by a retry.
        onRetry: withdrawing ? withdraw : undefined,
      }),
  })
  return {
    aiConsent: consent?.accepted,
    aiConsentBusy: change.isPending,
    onAiConsent() {
      if (change.isPending) return
      // Consent that hasn't loaded yet counts as not given, so the press asks for it.
      if (!consent?.accepted) return change.mutate(false)
      systemAlert(t('撤回 AI 授权'), disclosureOf(consent).withdrawal, [
        { text: t('取消'), style: 'cancel' },
        { text: t('撤回授权'), style: 'destructive', onPress: () => change.mutate(true) },
      ])
    },
  }
}
