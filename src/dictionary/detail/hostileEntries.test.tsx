// @vitest-environment jsdom
import { cleanup, render } from '@testing-library/react'
import { expect, it } from 'vitest'
import { findExactDictionaryIdentity } from '@/dictionary/store/dictionaryContent'
import { loadWordLookupFromSync } from '@/dictionary/store/wordLookup'
import type { WordLookupEntry } from '@/dictionary/store/WordLookupResult'
import { powerSyncDatabase } from '@/lib/replica/userData'
import { expectToWithstand } from '../../../local-services/hostileInput.ts'
import { sampleWord, setUpSignedInLearner } from '../../../local-services/signedInLearner.ts'
import { WordDetailBody } from './WordDetailBody'
import { WordDetailHeader } from './WordDetailHeader'

const learner = setUpSignedInLearner()
const { id, word } = sampleWord('食べる')
/**
 * The errors that count as a refusal: a failed JSON parse, or an error whose message starts with
 * "Invalid dictionary".
 */
const stated = /is not JSON|^Error: Invalid dictionary /
const nothing = () => {}

/**
 * Passes if header and body render without throwing; what they show isn't checked.
 */
function draw(entry: WordLookupEntry): void {
  const props = {
    word: { word: entry.headword, reading: entry.reading ?? '' },
    state: { status: 'ready', entry },
  } as const
  render(
    <>
      <WordDetailHeader {...props} onSpeak={nothing} onAskAssistant={nothing} onBack={nothing} />
      <WordDetailBody
        {...props}
        meaningsExpanded
        extensionTab={null}
        onExpandMeanings={nothing}
        onExtensionTab={nothing}
        onRelatedWord={nothing}
        onRetry={nothing}
      />
    </>,
  )
  // Unmounts at once, so that the entries of many cases don't pile up in one document.
  cleanup()
}

it('a hostile entry is refused and leaves nothing behind, or can be shown', async () => {
  const lookUp = () => loadWordLookupFromSync(learner.space, id, word, true)
  await expectToWithstand({
    cases: 80,
    stated,
    async attempt(body) {
      // Empties the cached entries first, so that one kept from an earlier case can't answer in
      // place of this body.
      await powerSyncDatabase.execute('DELETE FROM cache_study_entries')
      learner.control.plan({ path: '/v1/content/entries', body })
      // After a refusal the same look-up runs again and has to find the proper word, which shows
      // that the bad answer wasn't kept. The error is then thrown on, so that `expectToWithstand`
      // still sees it.
      const found = await lookUp().catch(async (error: unknown) => {
        expect(await lookUp()).toMatchObject({ entries: [{ headword: word }] })
        throw error
      })
      // An answer that was accepted must also be drawable, entry by entry.
      found?.entries.forEach(draw)
    },
  })
})

it('a hostile search answer is refused, or names a word or none', () =>
  expectToWithstand({
    cases: 150,
    stated,
    async attempt(body) {
      learner.control.plan({ path: '/v1/dictionary/search', body })
      // A body that is accepted may lead to the identity of the word or to null; any other id
      // fails the case.
      expect([id, null]).toContain(await findExactDictionaryIdentity(word, 'en'))
    },
  }))
