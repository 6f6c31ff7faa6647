// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { t } from '@/i18n/translator'
import { clipboard } from '@/platform/clipboard'
import { ClipInfoRows } from './ClipInfoRows'

it('says that the id is copied only when the clipboard has taken it', async () => {
  render(<ClipInfoRows clipId="clp_1" />)
  const copy = () => act(async () => void fireEvent.click(screen.getByText('clp_1')))
  vi.spyOn(clipboard, 'copy').mockRejectedValueOnce(new Error('Not allowed.'))
  await copy()
  expect(screen.queryByText(t('已复制'))).toBeNull()
  await copy()
  expect(screen.queryByText(t('已复制'))).not.toBeNull()
})
