import type { FieldFilterValue } from '@velmora/core/custom-table/row-filter/field-filter';
import { rowStateToHandOn, type RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

export interface RowFilterMenuHandlers {
  /** The page's Row State. */
  view: RowState;
  onSet(key: string, value: FieldFilterValue | null): void;
  onClear(): void;
  onPickView(next: RowState): void;
}

export interface RowFilterMenuFlow {
  /** The key under which the control of a line is drawn. */
  keyOf(line: { key: string }): string;
  setLine(key: string, value: FieldFilterValue | null): void;
  clearAll(): void;
  pickRowState(next: RowState | null): void;
}

/**
 * The steps of one open 篩選 menu. 「清除篩選」 draws every control anew. What a control from before it still sends,
 * such as words that waited for a pause in the typing, is dropped.
 */
export function useRowFilterMenu(handlers: RowFilterMenuHandlers): RowFilterMenuFlow {
  const { view, onSet, onClear, onPickView } = handlers;
  const [store] = useState(() => createStore(() => ({ clears: 0 })));
  const clears = useStore(store, (state) => state.clears);

  return {
    keyOf: (line) => controlKeyOf(line, clears),
    setLine(key, value) {
      if (store.getState().clears === clears) onSet(key, value);
    },
    clearAll() {
      store.setState((state) => ({ clears: state.clears + 1 }));
      onClear();
    },
    pickRowState(next) {
      const picked = rowStateToHandOn(next, view);
      if (picked) onPickView(picked);
    },
  };
}

/** `clears` tells how often 「清除篩選」 was pressed in this opening of the menu. */
export const controlKeyOf = ({ key }: { key: string }, clears: number): string => `${clears}:${key}`;
