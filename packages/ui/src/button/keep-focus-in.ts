/**
 * Returns a ref for a row whose own button may remove it, so that the focus would be lost. The focus then goes to the
 * element around the row that matches `selector`. It must not go to a button of the next row, because a second Enter
 * would change that row.
 */
export const keepFocusIn = (selector: string) => (row: HTMLElement | null) => () => {
  if (row?.contains(document.activeElement))
    row.closest<HTMLElement>(selector)?.focus({ preventScroll: true });
};
