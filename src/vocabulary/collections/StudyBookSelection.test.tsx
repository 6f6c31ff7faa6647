// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import type { PropsWithChildren } from 'react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, expect, it, vi } from 'vitest'
import * as connectivity from '@/lib/connectivity/serviceConnectivity'
import { nothing } from '../samples.fixture'
import { StudyBookSelection } from './StudyBookSelection'

afterEach(cleanup)

const SafeArea = ({ children }: PropsWithChildren) => (
  <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
    {children}
  </SafeAreaInsetsContext>
)

it('offers nothing to save again when the connection was lost while a collection was saved', async () => {
  // Held open by hand, so that the page can be unmounted and opened again while the write is still
  // under way.
  const saved = Promise.withResolvers<void>()
  const onCreate = vi.fn(() => saved.promise)
  const open = () =>
    render(
      <StudyBookSelection
        books={[]}
        selected={[]}
        total={null}
        busy={false}
        loading={false}
        initiallyCreate
        onRetry={nothing}
        onToggle={nothing}
        onSave={nothing}
        onClose={nothing}
        onOpen={nothing}
        onCreate={onCreate}
      />,
      { wrapper: SafeArea },
    )
  open()
  fireEvent.click(screen.getByRole('button', { name: '保存' }))
  // The spread is evaluated while the spy still calls through, so the snapshot keeps its actual
  // fields and just the status is replaced.
  vi.spyOn(connectivity, 'getServiceConnectivitySnapshot').mockReturnValue({
    ...connectivity.getServiceConnectivitySnapshot(),
    status: 'unavailable',
  })
  // Unmounting drops the component's own state. What the second page knows of the write has to
  // come from session memory.
  cleanup()
  open()
  // The form is back but busy with the remembered write, so its button reads 正在保存… instead.
  expect(screen.queryByRole('button', { name: '保存' })).toBeNull()
  // Resolving with undefined counts as saved, which closes the form and brings back the list with
  // its 新建 action.
  await act(async () => saved.resolve())
  expect(screen.getByRole('button', { name: '新建' })).toBeTruthy()
  expect(onCreate).toHaveBeenCalledOnce()
})
