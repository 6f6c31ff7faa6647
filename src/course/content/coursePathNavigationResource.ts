/*
 * Pairs a stored setting for path jumps with the action that changes it. The action takes the
 * setting as its resource, so a jump made through it shows up for whoever reads it.
 */
import { rule } from '@/course/model/cardRule'
import {
  applyCoursePathJump,
  decodePathJump,
  decodePathNavigation,
  EMPTY_PATH_NAVIGATION,
} from '@/course/model/pathNavigation'
import { deviceAction } from '@/lib/actions/deviceActions'
import { accountDeviceSetting } from '@/lib/device/deviceSettings'

export type PathNavigationResource = ReturnType<typeof coursePathNavigationResource>

/** The jumps that an account made in one learning space, on this device. */
export function coursePathNavigationResource(accountId: string, scope: string) {
  const read = accountDeviceSetting(accountId, {
    key: `course-path:${scope}`,
    defaultValue: EMPTY_PATH_NAVIGATION,
    decode: decodePathNavigation,
  })
  const jump = deviceAction({
    key: 'course.path.jump',
    version: 1,
    resource: read,
    decode: decodePathJump,
    reduce: (navigation, input) => ({
      value: applyCoursePathJump(navigation, input),
      result: undefined,
    }),
    // A jump has no result to hand back, so a receipt that carries one breaks the rule.
    result(value): undefined {
      rule(value === undefined, 'Invalid course path jump receipt.')
    },
  })
  return { read, jump }
}
