import { expect, it } from 'vitest'
import { unreachedFiles } from './check-reach.ts'

it('names what only tests or other dead code lead to', () => {
  const sources = new Map([
    ['src/routes/index.tsx', "export { Home as default } from '@/shell/lazy'"],
    ['src/shell/lazy.ts', "const Home = lazy(() => import('./Home'))"],
    ['src/shell/Home.tsx', "import { sql } from '@/platform/sql'"],
    ['src/platform/sql/index.ts', ''],
    ['src/platform/sql/index.web.ts', "new Worker(new URL('./worker', import.meta.url))"],
    ['src/platform/sql/worker.ts', ''],
    ['src/ui/Old.tsx', "import './OldPart'"],
    ['src/ui/OldPart.tsx', ''],
  ])
  expect(unreachedFiles(sources)).toEqual(['ui/Old.tsx', 'ui/OldPart.tsx'])
})
