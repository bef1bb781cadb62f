import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { type FocusEvent, useEffect, useRef } from 'react';

interface HeldFocus {
  element: HTMLElement;
  /** The index of the button's row, used if that row is missing after the read. */
  row: number;
  column: number;
}

/**
 * The table and its page buttons are unmounted during each read, and lose the focus. This returns it to the button that
 * had it, or to the one now in its place. Returns props for the list's element.
 */
export function useFocusAcrossReads(loading: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const held = useRef<HeldFocus | null>(null);

  useEffect(() => {
    const list = ref.current;
    const was = held.current;
    if (loading || !list || !was || was.element.isConnected) return;
    held.current = null;
    if (!focusIsHeld()) successorOf(was, list)?.focus({ preventScroll: true });
  }, [loading]);

  return {
    ref,
    // React also reports a focus in a dialog of the list. During a long read, the list itself has the focus.
    onFocusCapture({ target, currentTarget }: FocusEvent<HTMLElement>) {
      if (!currentTarget.contains(target) || !focusIsHeld()) return;
      const row = target.closest('tr');
      held.current = {
        element: target,
        row: rowsOf(currentTarget).indexOf(row!),
        column: row ? buttonsOf(row).indexOf(target) : 0,
      };
    },
  };
}

function successorOf({ element, row, column }: HeldFocus, list: HTMLElement): HTMLElement | null | undefined {
  const { move, focusKey } = element.dataset;
  if (move !== undefined)
    // A page button is disabled on the first or the last page.
    return (
      list.querySelector<HTMLElement>(`[data-move="${CSS.escape(move)}"]:enabled`) ??
      list.querySelector<HTMLElement>('[aria-current="page"]')
    );
  const same = focusKey && list.querySelector<HTMLElement>(`[data-focus-key="${CSS.escape(focusKey)}"]`);
  if (same) return same;
  const rows = rowsOf(list);
  const inPlace = rows[Math.min(row, rows.length - 1)];
  return (inPlace && buttonsOf(inPlace)[column]) ?? list.querySelector('input');
}

const rowsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>('tbody tr')];
const buttonsOf = (row: HTMLElement) => [...row.querySelectorAll<HTMLElement>('button')];
