import { useSyncExternalStore } from 'react'
import { t } from '@/i18n/translator'
import { getDeviceQueryClient } from '@/lib/query/client'
import { CONTENT_PROGRESS_KEY, type ContentProgress } from '@/lib/query/contentProgress'

const AT_REST: readonly ContentProgress['phase'][] = ['idle', 'complete', 'failed']

/** The preparation that the learner most likely waits for, of resources that begin with a prefix. */
export function useContentPreparation(prefix = ''): ContentProgress | null {
  return useSyncExternalStore(subscribe, () => runningPreparation(prefix))
}

export function contentPreparationLabel(progress: ContentProgress | null): string | undefined {
  switch (progress?.phase) {
    case 'checking':
      return t('正在检查内容…')
    case 'downloading': {
      const { loaded, total } = progress
      if (loaded === null || total === null || total <= 0) return t('正在下载内容…')
      return t('正在下载内容 {{percent}}%', { percent: Math.floor((loaded * 100) / total) })
    }
    case 'verifying':
      return t('正在校验内容…')
    case 'installing':
      return t('正在安装内容…')
    case 'failed':
      return t('内容准备失败，请重试')
    default:
      return undefined
  }
}

const subscribe = (listener: () => void) =>
  getDeviceQueryClient()
    .getQueryCache()
    .subscribe(({ type, query }) => {
      // A query is added while a screen is being drawn, and holds nothing yet.
      if (type !== 'added' && query.queryKey[0] === CONTENT_PROGRESS_KEY) listener()
    })

function runningPreparation(prefix: string): ContentProgress | null {
  const running = getDeviceQueryClient()
    .getQueryCache()
    .findAll({ queryKey: [CONTENT_PROGRESS_KEY] })
    .flatMap(({ queryKey, state }) => {
      const progress = state.data as ContentProgress | undefined
      if (!progress?.resource.startsWith(prefix) || AT_REST.includes(progress.phase)) return []
      return { progress, rank: queryKey[2] === 'projection' ? 0 : 1, at: state.dataUpdatedAt }
    })
  return running.sort((a, b) => a.rank - b.rank || b.at - a.at)[0]?.progress ?? null
}
