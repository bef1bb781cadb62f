import { escapeCapture } from '@velmora/core/web/keyboard/escape-capture';
import type { Place } from '@velmora/core/web/keyboard/page-keys';
import { usePageKeys } from './use-page-keys';

/**
 * While its component is on the page, takes Escape before the dialog around it. `within` finds the text box or button that
 * the small box belongs to. A box that is drawn while closed hands an `isActive` that returns whether it is open.
 */
export function useEscapeCapture(
  within: Place,
  onEscape: (event: KeyboardEvent) => void,
  isActive?: () => boolean,
): void {
  usePageKeys((event) => escapeCapture(event, onEscape, isActive), { within, capture: true });
}
