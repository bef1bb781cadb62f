import { boxOfTyping } from '@velmora/core/web/keyboard/current-typing';

/**
 * The `ref` for an error message below a form or a list. These may be longer than the window, and a failed save would
 * then seem to have done nothing. If the person has gone on typing, their box stays in view.
 */
export function bringIntoView(line: HTMLElement | null): void {
  line?.scrollIntoView({ block: 'nearest' });
  if (line && boxOfTyping()) document.activeElement?.scrollIntoView({ block: 'nearest' });
}
