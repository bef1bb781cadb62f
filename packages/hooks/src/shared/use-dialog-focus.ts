import { loopTab } from '@velmora/core/web/tab-loop';
import { useCallback, useEffect, useState, type RefObject } from 'react';

/** The two handlers of the focus scope around a dialog's card. */
export interface DialogFocus {
  onMountAutoFocus(event: Event): void;
  onUnmountAutoFocus(event: Event): void;
}

/** Puts the keyboard on the card itself, not on its ×, and at the end back where it was. */
export function useDialogFocus(card: RefObject<HTMLElement | null>): DialogFocus {
  // Noted while drawing: what the dialog holds may take the keyboard as soon as it is on the page.
  const [before] = useState(() => withOpeners(document.activeElement));

  // The kit's scope lets the keyboard out while a list is open under a text box that keeps the focus.
  useEffect(() => {
    const hear = (event: KeyboardEvent) => {
      if (card.current) loopTab(event, card.current);
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [card]);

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
      before.find((element) => element.isConnected)?.focus({ preventScroll: true });
    },
    [before],
  );
  return { onMountAutoFocus, onUnmountAutoFocus };
}

/** A menu's row goes with its menu as it opens a dialog; whatever opened the menu then stands in for it. */
function withOpeners(focused: Element | null): HTMLElement[] {
  const elements: HTMLElement[] = [];
  for (let at = focused; at instanceof HTMLElement && at !== document.body; at = openerOf(at)) {
    elements.push(at);
  }
  return elements;
}

function openerOf(element: Element): Element | null {
  const box = element.closest('[role=menu], [role=dialog]');
  return box?.id ? document.querySelector(`[aria-controls="${CSS.escape(box.id)}"]`) : null;
}
