import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { type FocusEvent, useEffect, useRef } from 'react';

interface HeldFocus {
  element: HTMLElement;
  /** The button's place in the table, for a row that the read leaves out. */
  row: number;
  column: number;
}

/**
 * The table and its page buttons leave the page during each read, and the focus goes with them. This gives it back to
 * the button that had it, or to the one in its place. Returns props for the list's element.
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
    // React also reports what gets the focus in a dialog of the list. During a long read, the list itself holds it.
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
    // A step that reached the first or last page is now disabled.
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
