import { useCallback, useState, type RefObject } from 'react';

/** The two handlers of the focus scope around a dialog's card. */
export interface DialogFocus {
  onMountAutoFocus(event: Event): void;
  onUnmountAutoFocus(event: Event): void;
}

/** Puts the keyboard on the card itself, not on its ×, and at the end back where it was. */
export function useDialogFocus(card: RefObject<HTMLElement | null>): DialogFocus {
  // Noted while drawing: what the dialog holds may take the keyboard as soon as it is on the page.
  const [before] = useState(() => document.activeElement);

  const onMountAutoFocus = useCallback(
    (event: Event) => {
      event.preventDefault();
      card.current?.focus({ preventScroll: true });
    },
    [card],
  );
  const onUnmountAutoFocus = useCallback(
    (event: Event) => {
      event.preventDefault();
      if (before instanceof HTMLElement && before !== document.body && before.isConnected) {
        before.focus({ preventScroll: true });
      }
    },
    [before],
  );
  return { onMountAutoFocus, onUnmountAutoFocus };
}
