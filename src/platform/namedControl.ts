/** How a control is known again after it was drawn anew. The label may name the word of a page. */
export const controlName = (control: Element): string =>
  control.getAttribute('data-testid') ?? control.getAttribute('aria-label') ?? ''

/** What the keyboard reaches within an element, and can be called by this name. */
export const findControl = (within: ParentNode, name: string): HTMLElement | undefined =>
  [...within.querySelectorAll<HTMLElement>(':is(button, [tabindex]):not([inert] *)')].find(
    (control) =>
      controlName(control) === name && control.checkVisibility({ visibilityProperty: true }),
  )
