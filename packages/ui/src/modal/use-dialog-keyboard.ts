import { isFreeEscape } from '@velmora/core/web/keyboard/escape-key';
import {
  useDialogFocus,
  type DialogFocus,
  type DialogFocusOptions,
} from '@velmora/hooks/shared/use-dialog-focus';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';
import type { RefObject } from 'react';

/**
 * The keyboard of one dialog: it moves the focus to the card and back, and handles Escape. Its Escape listener runs
 * last, so that a popup in the card can handle the key first and prevent its default.
 */
export function useDialogKeyboard(
  card: RefObject<HTMLElement | null>,
  close: () => void,
  options: DialogFocusOptions,
): DialogFocus {
  const focus = useDialogFocus(card, options);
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
