/*
 * Draws a tick box for all rows from the selection and row count in the store, and hands each
 * press back to that store, which decides what it selects.
 */
import { BULK_WORDS } from '@velmora/core/dataset/bulk-change/bulk-words';
import { titleBoxIsOpen, titleBoxState } from '@velmora/core/dataset/selection/row-selection';
import type { RowSelectionStore } from '@velmora/hooks/dataset/bulk/row-selection-store';
import { Checkbox } from '@velmora/ui/form/choices/checkbox';
import { useStore } from 'zustand';

/**
 * Its keys must cover what `titleBoxState` returns. `as const` keeps `'mixed'` a literal type
 * instead of a plain string.
 */
const CHECKED = { all: true, mixed: 'mixed', empty: false } as const;

/** Selects every row that matches, even if it is not read yet. */
export function TitleTickBox({ ticks }: { ticks: RowSelectionStore }) {
  // The selector returns a plain word, so the box renders again only when that word changes, not
  // on every tick.
  const state = useStore(ticks, ({ selection, rowCount }) => titleBoxState(selection, rowCount));
  const isOpen = useStore(ticks, ({ rowCount }) => titleBoxIsOpen(rowCount));
  return (
    <Checkbox
      data-test="title-tick"
      aria-label={BULK_WORDS.selectAll}
      checked={CHECKED[state]}
      disabled={!isOpen}
      onCheckedChange={() => ticks.getState().pressTitle()}
      className="m-2.5 mb-2.25"
    />
  );
}
