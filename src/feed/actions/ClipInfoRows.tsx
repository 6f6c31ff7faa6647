import { useEffect, useState } from 'react'
import { bundledContent } from '@/i18n/languages'
import { interfaceLanguage, t } from '@/i18n/translator'
import type { ClipSource } from '@/learning/content/ClipMaterial'
import { errorText } from '@/lib/errors/errorText'
import { debugFail } from '@/lib/telemetry/debugLog'
import { clipboard } from '@/platform/clipboard'
import { nativeVisualTokens } from '@/ui/tokens/nativeVisualTokens'
import { ClipActionSheetRow } from './sheet/ClipActionSheetRow'

/** Where the clip comes from, and the id by which it can be named to others. */
export function ClipInfoRows({ clipId, source }: { clipId: string; source?: ClipSource }) {
  return (
    <>
      {source && (
        <ClipActionSheetRow icon="clip.source" label={t('来源')} description={sourceText(source)} />
      )}
      {clipId !== '' && <CopyIdRow clipId={clipId} />}
    </>
  )
}

function sourceText({ titles, season, episode }: ClipSource): string {
  const title = bundledContent(titles, interfaceLanguage())
  if (episode === undefined) return title
  return t('{{title}} · {{episode}}', {
    title,
    episode:
      season === undefined
        ? t('第 {{episode}} 集', { episode })
        : t('第 {{season}} 季第 {{episode}} 集', { season, episode }),
  })
}

function CopyIdRow({ clipId }: { clipId: string }) {
  /** Each copy starts the notice's time anew. */
  const [recentCopies, setRecentCopies] = useState(0)
  useEffect(() => {
    if (recentCopies === 0) return
    const { copyNoticeMs } = nativeVisualTokens.subtitleLookup
    const timer = setTimeout(() => setRecentCopies(0), copyNoticeMs)
    return () => clearTimeout(timer)
  }, [recentCopies])
  const copyClipId = () =>
    clipboard.copy(clipId).then(
      () => setRecentCopies((count) => count + 1),
      (error: unknown) => debugFail('playback', 'clip id not copied', { reason: errorText(error) }),
    )
  return (
    <ClipActionSheetRow
      icon="vocab.copy"
      label={t(recentCopies > 0 ? '已复制' : '复制 Clip ID')}
      description={clipId}
      chevron={false}
      onPress={copyClipId}
    />
  )
}
