/**
 * A ref for a row that its own button may take away, which would drop the focus to the page. The focus goes to the place
 * around the row that `selector` names, not on a button of the next row: a second Enter would act on somebody else.
 */
export const keepFocusIn = (selector: string) => (row: HTMLElement | null) => () => {
  if (row?.contains(document.activeElement))
    row.closest<HTMLElement>(selector)?.focus({ preventScroll: true });
};
