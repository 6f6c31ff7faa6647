// @vitest-environment jsdom
import { render } from '@testing-library/react'
import { AccessibilityInfo } from 'react-native'
import { beforeEach, expect, it, vi } from 'vitest'
import { FailureDialogBody } from '@/ui/failure-dialog/FailureDialogBody'
import { FieldError, InlineNotice, StatusNotice } from './notices'

// Vitest lifts this above the imports, so whatever imports the bare path gets index.ts from the
// start.
vi.mock('@/platform/screen-reader', () => import('@/platform/screen-reader/index.ts'))
const say = vi.fn()
beforeEach(() => {
  // Set before each render, as the announcement is expected on an iPhone.
  vi.stubEnv('EXPO_OS', 'ios')
  say.mockClear()
  // Replaces the method on the shared object, so that calls land in the spy.
  Object.assign(AccessibilityInfo, { announceForAccessibilityWithOptions: say })
})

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
])('has an iPhone say once what has come up: $texts', ({ notice, texts }) => {
  const { rerender } = render(notice)
  rerender(notice)
  // Compares the whole list in order: a text said again after the second render fails the test,
  // just as a missing one does.
  expect(say.mock.calls.map(([text]) => text)).toEqual(texts)
})
