import { expect, it } from 'vitest'
import { layerProblems, windowProblems } from './check-layers.ts'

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

const MODAL = "import { Modal, View } from 'react-native'"
const PANEL = "import { PanelWindow } from '@/ui/PanelWindow'"

it.each([
  {
    why: 'any screen opens a window',
    files: { 'account/a.tsx': MODAL },
    problem: 'account/a.tsx must not open a window',
  },
  {
    why: 'a window leads to another',
    files: {
      'playback/editor/SaveOverlay.tsx': `${MODAL}\n${importing('./b')}`,
      'playback/editor/b.tsx': importing('./c'),
      'playback/editor/c.tsx': PANEL,
    },
    problem: 'playback/editor/c must not open another',
  },
  {
    why: 'a window leads to a page of the system',
    files: {
      'settings/a.tsx': `${PANEL}\n${importing('@/lib/b')}`,
      'lib/b.ts': importing('@/platform/in-app-browser'),
      'platform/in-app-browser/index.ts': '',
    },
    problem: 'platform/in-app-browser must not open another',
  },
  {
    why: 'a window holds another',
    files: { 'playback/editor/SaveOverlay.tsx': `${MODAL}\n${PANEL}` },
    problem: 'SaveOverlay.tsx opens a window beside another',
  },
])('complains when $why', ({ files, problem }) => {
  const sources = new Map(Object.entries(files) as [string, string][])
  expect(windowProblems(sources)).toEqual([expect.stringContaining(problem)])
})

it('lets a screen open several windows side by side, each from a file of its own', () => {
  const sources = new Map([
    ['ui/PanelWindow.tsx', MODAL],
    ['feed/home/a.tsx', `${importing('./b')}\n${importing('./c')}`],
    ['feed/home/b.tsx', PANEL],
    ['feed/home/c.tsx', PANEL],
  ])
  expect(windowProblems(sources)).toEqual([])
})
