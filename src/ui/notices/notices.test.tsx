// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { screenReader } from '@/platform/screen-reader'
import { FailureDialogBody } from '@/ui/failure-dialog/FailureDialogBody'
import { FieldError, InlineNotice, StatusNotice } from './notices'

const nothing = () => {}

it.each([
  { notice: <FieldError>Wrong code</FieldError>, texts: ['Wrong code'] },
  { notice: <InlineNotice>Not saved</InlineNotice>, texts: ['Not saved'] },
  { notice: <InlineNotice tone="success">Saved</InlineNotice>, texts: ['Saved'] },
  { notice: <StatusNotice icon="status.offline" label="Offline" />, texts: ['Offline'] },
  {
    notice: (
      <FailureDialogBody
        title="Not saved"
        description="Try again"
        primaryLabel="Retry"
        onPrimary={nothing}
        onClose={nothing}
      />
    ),
    texts: ['Not saved', 'Try again'],
  },
])('has a screen reader say once what has come up: $texts', ({ notice, texts }) => {
  const announce = vi.spyOn(screenReader, 'announce')
  const { rerender } = render(notice)
  rerender(notice)
  expect(announce.mock.calls.flat()).toEqual(texts)
  announce.mockRestore()
})
