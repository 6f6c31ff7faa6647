import { expect, it } from 'vitest'
import { layerProblems } from './check-layers.ts'

const importing = (path: string) => `import { x } from '${path}'`

it.each([
  {
    why: 'a foundation imports a screen',
    files: { 'lib/a.ts': importing('@/feed/pager/b') },
    problem: 'lib must not import feed/pager',
  },
  {
    why: 'a room without screens imports one of its own folder that has them',
    files: { 'course/model/a.ts': importing('../player/b') },
    problem: 'course/model must not import course/player',
  },
  {
    why: 'two rooms of one layer need each other',
    files: {
      'learning/study/a.ts': importing('@/dictionary/store/b'),
      'dictionary/store/c.ts': "import '@/learning/study/d'",
    },
    problem: 'rooms in a circle',
  },
  {
    why: 'a file lies between the rooms',
    files: { 'feed/a.ts': '' },
    problem: 'belongs to no room',
  },
])('complains when $why', ({ files, problem }) => {
  const sources = new Map(Object.entries(files) as [string, string][])
  expect(layerProblems(sources)).toEqual([expect.stringContaining(problem)])
})

it('lets types point upward', () => {
  const sources = new Map([['lib/a.ts', "import type { X } from '@/feed/pager/b'"]])
  expect(layerProblems(sources)).toEqual([])
})
