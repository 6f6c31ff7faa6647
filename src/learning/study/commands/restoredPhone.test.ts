import { copyFileSync, existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { setUpApplication } from '../../../../local-services/application.ts'
import { loadContent } from '../../../../local-services/content/loadContent.ts'
import { ensureStudyEntries } from '@/dictionary/store/studyEntries'
import { refreshAccountData, signOutPreservingUserData } from '@/lib/account-sync/accountSync'
import { SHARED_FILE } from '@/lib/replica/accountFiles'
import { pushAccountOperation } from '@/lib/replica/pushAccountOperation'
import { initializeUserData } from '@/lib/replica/userData'
import { setManualMastery } from './manualMastery'

const application = setUpApplication()

it('loses no mark on a phone that was set up from a backup, however long the old one was used after it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pelto-device-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  process.env.PELTO_DATA_DIRECTORY = folder
  const backup = join(folder, 'backup')
  const copy = (from: string, to: string) => {
    for (const ending of ['', '-wal']) {
      if (existsSync(from + ending)) copyFileSync(from + ending, to + ending)
      else rmSync(to + ending, { force: true })
    }
  }
  const words = loadContent()
    .words.slice(0, 6)
    .map(({ id }) => id)
  const account = await application.control.createAccount()
  const study = async (marked: readonly string[]) => {
    const unbind = application.signIn(account)
    await initializeUserData()
    await refreshAccountData()
    await ensureStudyEntries(words, 'en')
    for (const word of marked) {
      await setManualMastery(account.spaceId!, word, true)
      await pushAccountOperation(Number.MAX_SAFE_INTEGER, Date.now() + 60_000)
    }
    await signOutPreservingUserData(async () => unbind())
  }
  await study(words.slice(0, 1))
  copy(join(folder, SHARED_FILE), backup)
  await study(words.slice(1, 3))
  copy(backup, join(folder, SHARED_FILE))
  await study(words.slice(3))
  const marks = application.control.rows.list(account.accountId, 'manual_mastery')
  expect(marks.map((mark) => mark.identity_id).sort()).toEqual([...words].sort())
})
