import { expect, it } from 'vitest'
import { loadContent } from '../../../local-services/content/loadContent.ts'
import { setUpLearners } from '@/learning/progress/learner.fixture'
import { setClipSaved } from '@/learning/saves/clipSaves'
import { profileClipsQuery } from './profileClipsQuery'

const learners = setUpLearners()

it('lists a saved clip with the token for its poster in a header, not in the address', async () => {
  const { space } = await learners.signIn()
  const read = () => profileClipsQuery(space).queryFn({ signal: new AbortController().signal })
  expect(await read()).toEqual([])

  const clip = loadContent().clips[0]!
  await setClipSaved(space, clip.id, true)
  expect(await read()).toMatchObject([
    {
      title: clip.text,
      posterUrl: expect.stringMatching(/\/v1\/media\/[0-9a-f]{64}$/),
      posterHeaders: { Authorization: expect.stringMatching(/^Bearer [\w-]+\.[\w-]+\.[\w-]+$/) },
    },
  ])
})
