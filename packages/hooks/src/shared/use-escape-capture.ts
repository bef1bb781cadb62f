import { escapeCapture } from '@velmora/core/web/keyboard/escape-key';
import type { ElementGetter } from '@velmora/core/web/keyboard/page-keys';
import { usePageKeys } from './use-page-keys';

/**
 * While the component is mounted, Escape is handled by it and not by the dialog around it. `within` returns the text
 * input or button to which the component belongs. A component that stays mounted while it is closed must pass
 * `isActive`, which returns whether it is open.
 */
export function useEscapeCapture(
  within: ElementGetter,
  onEscape: (event: KeyboardEvent) => void,
  isActive?: () => boolean,
): void {
  usePageKeys((event) => escapeCapture(event, onEscape, isActive), { within, capture: true });
}
