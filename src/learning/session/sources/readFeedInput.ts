import { LocalizedError } from '@/lib/errors/errorMessage'

const READ_BUDGET_MS = 20_000

/** The outcome of a read, unless it takes longer than a learner would wait. The read goes on. */
export function readFeedInput<T>(read: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(
        Object.assign(new LocalizedError('读取学习内容超时，请重试。'), { name: 'TimeoutError' }),
      )
    }, READ_BUDGET_MS)
    read.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}
