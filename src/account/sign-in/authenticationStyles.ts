/** The measures of the sign-in sheet, as class names that its parts share. */
export const authenticationStyles = {
  /**
   * Ends 30 points below the top, so that the screen it was opened from stays in sight. The feed has
   * the same colour: only the shadow tells the two apart.
   */
  panel: 'mt-[30px] flex-1 overflow-hidden rounded-t-sheet bg-sheet shadow-[0_-4px_20px_#1c191729]',
  roundButton: 'size-10 rounded-full active:bg-fill',

  providerRow: 'mb-3 h-13 rounded-[16px] border-[0.5px] border-rule bg-canvas',
  providerGlyph: 'absolute left-4 top-3.5 size-6',
  providerLabel: 'absolute inset-y-0 right-4 justify-center',

  modeSwitch:
    'h-15 flex-row items-center justify-center border-t-[0.5px] border-rule web:-outline-offset-2',

  field: 'flex-row items-center gap-2 border-b-[0.5px]',
  fieldText: 'flex-1 p-0 font-medium text-ui-body',

  continueButton: 'min-h-13 rounded-[16px] border-b-4 border-learning bg-action',

  codeRow: 'h-[50px] w-full flex-row gap-2.5',
  codeCell: 'items-center justify-center border-b-[0.5px]',
} as const

/** The line under a field or a cell. */
export function underline(hasError: boolean): string {
  return hasError ? 'border-danger' : 'border-ink-tertiary'
}
