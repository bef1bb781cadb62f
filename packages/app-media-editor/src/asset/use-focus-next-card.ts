import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { type FocusEvent, useLayoutEffect, useRef } from 'react';

/**
 * When a card is deleted, the focus moves to the same button of the card that is now in its place. Returns the focus
 * listener for the grid.
 */
export function useFocusNextCard(rows: readonly Asset[]): (event: FocusEvent<HTMLElement>) => void {
  const last = useRef<{ grid: HTMLElement; id: string; at: number; name: string | null } | null>(null);

  useLayoutEffect(() => {
    const lastFocused = last.current;
    if (!lastFocused || focusIsHeld() || rows.some(({ id }) => id === lastFocused.id)) return;
    last.current = null;
    const next = rows[Math.min(lastFocused.at, rows.length - 1)];
    const card = next && lastFocused.grid.querySelector(`[data-row-id="${CSS.escape(next.id)}"]`);
    const buttons = [...(card?.querySelectorAll('button') ?? [])];
    (buttons.find(({ ariaLabel }) => ariaLabel === lastFocused.name) ?? buttons.at(-1))?.focus();
  }, [rows]);

  return ({ target, currentTarget }) => {
    const id = target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
    if (id === undefined) return;
    const at = rows.findIndex((row) => row.id === id);
    last.current = { grid: currentTarget, id, at, name: target.ariaLabel };
  };
}
