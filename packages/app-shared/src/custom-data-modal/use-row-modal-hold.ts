import { systemTimers } from '@velmora/core/time/timers';
import type { RequiredHold } from '@velmora/hooks/custom-data/row-modal/required-hold';
import { useEffect, type RefObject } from 'react';
import { useStore } from 'zustand';

/**
 * Returns which required cards are empty and to be marked. It also moves the focus to the first of them when that is
 * asked for.
 */
export function useRowModalHold(hold: RequiredHold, card: RefObject<HTMLElement | null>) {
  const flagged = useStore(hold.store, (state) => state.flagged);
  const holdHint = useStore(hold.store, ({ hint }) => hint);
  const focusAsks = useStore(hold.store, (state) => state.focusAsks);

  // The empty cards are found by marks that only exist after the render. The delay is needed because a question that
  // closes in the same render also returns the focus, and would otherwise do so last.
  useEffect(() => {
    if (focusAsks === 0) return;
    return systemTimers.after(0, () => focusFirstFlagged(card.current, hold.store.getState().flagged[0]));
  }, [focusAsks, card, hold]);
  return { flagged, holdHint };
}

const BOXES = 'input, textarea';

/** `token` is the name of the card: `title`, `content` or `field:{id}`. */
export function focusFirstFlagged(card: HTMLElement | null, token: string | undefined): void {
  const flagged = token && card?.querySelector<HTMLElement>(`[data-required-flagged="${token}"]`);
  if (!flagged) return;
  const target = flagged.matches(BOXES)
    ? flagged
    : // The body contains buttons before its editor.
      (flagged.querySelector<HTMLElement>('[contenteditable="true"]') ??
      flagged.querySelector<HTMLElement>(`${BOXES}, button`));
  target?.focus();
}
