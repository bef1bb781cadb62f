import { isFreeEscape } from '@velmora/core/web/keyboard/escape-capture';
import { useDialogFocus, type DialogFocus } from '@velmora/hooks/shared/use-dialog-focus';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState, type RefObject } from 'react';

/** The marks of the dialogs open on this page, oldest first. Only the newest answers Escape. */
const OPEN_DIALOGS: symbol[] = [];

/** The dialog that answers Escape now, for a box that hears the key by itself. */
export const newestDialog = (): symbol | undefined => OPEN_DIALOGS.at(-1);

/**
 * The keyboard of one dialog: the focus onto its card and back, and Escape. It hears Escape last of all, so that
 * whatever small box is open on the card takes the key for itself by preventing its default.
 */
export function useDialogKeyboard(
  card: RefObject<HTMLElement | null>,
  close: () => void,
  focusNext?: () => HTMLElement | null,
): DialogFocus {
  const [mark] = useState(() => Symbol('dialog'));
  const latestClose = useLatest(close);

  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      if (!isFreeEscape(event)) return;
      if (OPEN_DIALOGS.at(-1) !== mark) return;
      event.preventDefault();
      latestClose.read()();
    };
    OPEN_DIALOGS.push(mark);
    window.addEventListener('keydown', hear);
    return () => {
      OPEN_DIALOGS.splice(OPEN_DIALOGS.indexOf(mark), 1);
      window.removeEventListener('keydown', hear);
    };
  }, [mark, latestClose]);

  return useDialogFocus(card, focusNext);
}
