/**
 * The `ref` for an error message below a form or a list. These may be longer than the window, and a failed save would
 * then seem to have done nothing.
 */
export const bringIntoView = (line: HTMLElement | null): void => line?.scrollIntoView({ block: 'nearest' });
