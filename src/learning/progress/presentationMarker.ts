import { appEnvironment } from '@/config/appEnvironment'
import { deviceAction, type DeviceAction } from '@/lib/actions/deviceActions'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'
import type { LocalSetting } from '@/lib/device/localSetting'
import { isLearningDay, type LearningDay } from './learningDay'

export type PresentationKind = 'haptic-goal' | 'recall-goal-invitation' | 'streak-seen'

export type PresentationMarker = {
  /** The last day on which it was shown, or the empty text. */
  read: LocalSetting<LearningDay>
  /** Its result tells whether this was the first mark of that day. */
  mark: DeviceAction<LearningDay, boolean>
}

/** For what is shown once a learning day on this device, however often the application starts. */
export function learningPresentationMarker(
  userId: string,
  spaceId: string,
  kind: PresentationKind,
): PresentationMarker {
  const read = accountDeviceSetting(
    userId,
    {
      key: JSON.stringify(['learning.presentation', kind, spaceId]),
      defaultValue: '',
      decode: decodeDay,
    },
    { key: [appEnvironment.storageNamespace, kind, userId, spaceId].join(':'), decode: decodeDay },
  )
  const mark = deviceAction({
    key: 'learning.presentation.mark-day',
    version: 1,
    resource: read,
    decode(day) {
      if (day === '') throw new Error('A presentation day is required.')
      return decodeDay(day)
    },
    reduce: (shown, day) => ({ value: shown < day ? day : shown, result: shown < day }),
    result(isFirst) {
      if (typeof isFirst !== 'boolean') throw new Error('Invalid presentation claim result.')
      return isFirst
    },
  })
  return { read, mark }
}

function decodeDay(value: unknown): LearningDay {
  if (value !== '' && !isLearningDay(value)) throw new Error('Invalid presentation day.')
  return value
}
