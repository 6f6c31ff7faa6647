import { beforeEach, expect, it } from 'vitest'
import { simulateAppState } from '@/platform/app-state/index.node'
import { createBackupFeedback, type BackupSituation } from './backupFeedback'

let log: string[] = []
const waiting: BackupSituation = {
  signedIn: true,
  backup: { pending: 2, notice: 'pending', refreshAt: Infinity },
  foreground: true,
  present: ({ kind }) => {
    log.push(`show ${kind}`)
    return () => log.push('hide')
  },
}
const fresh = { pending: 1, notice: null, refreshAt: 1 }
const saved = { pending: 0, notice: null, refreshAt: Infinity }

beforeEach(() => {
  log = []
  simulateAppState('active')
})

it.each([
  { then: [{}], log: ['show pending'], why: 'it was said already' },
  {
    then: [{ backup: undefined }, {}],
    log: ['show pending', 'hide'],
    why: 'it is only read again',
  },
  { then: [{ backup: fresh }, {}], log: ['show pending', 'hide'], why: 'some changes still wait' },
  { then: [{ foreground: false }, {}], log: ['show pending', 'hide'], why: 'the learner was away' },
  {
    then: [{ backup: saved }, {}],
    log: ['show pending', 'hide', 'show pending'],
    why: 'everything had arrived in between',
  },
  {
    then: [{ signedIn: false, backup: undefined }, {}],
    log: ['show pending', 'hide', 'show pending'],
    why: 'somebody has signed in anew',
  },
])('logs $log when $why', ({ then, log: expected }) => {
  const feedback = createBackupFeedback()
  for (const change of [{}, ...then]) feedback.update({ ...waiting, ...change })
  expect(log).toEqual(expected)
})

it('waits for the learner to look', () => {
  const feedback = createBackupFeedback()
  simulateAppState('inactive')
  feedback.update(waiting)
  expect(log).toEqual([])
  simulateAppState('active')
  feedback.update(waiting)
  expect(log).toEqual(['show pending'])
})
