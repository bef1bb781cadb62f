import { isFreeEscape } from '@velmora/core/web/keyboard/escape-capture';
import { useDialogFocus, type DialogFocus } from '@velmora/hooks/shared/use-dialog-focus';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import type { RefObject } from 'react';

/**
 * The keyboard of one dialog: the focus onto its card and back, and Escape. It hears Escape last of all, so that
 * whatever small box is open on the card takes the key for itself by preventing its default.
 */
export function useDialogKeyboard(
  card: RefObject<HTMLElement | null>,
  close: () => void,
  focusNext?: () => HTMLElement | null,
): DialogFocus {
  const focus = useDialogFocus(card, focusNext);
  usePageKeys(
    (event) => {
      if (!isFreeEscape(event)) return;
      event.preventDefault();
      close();
    },
    { within: () => card.current },
  );
  return focus;
}
