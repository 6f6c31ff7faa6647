/** Whether the system can't start the downloaded script in place: only a new launch will. */
export function isUnreloadableUpdateError(error: unknown): boolean {
  const message = typeof error === 'string' ? error : member(error, 'message')
  return (
    message.includes('Cannot relaunch without a launched update') ||
    member(error, 'code') === 'ERR_UPDATES_RELOAD'
  )
}

function member(value: unknown, name: string): string {
  return typeof value === 'object' && value !== null && name in value
    ? String((value as Record<string, unknown>)[name])
    : ''
}
