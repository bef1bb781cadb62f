import type { FieldFilterValue } from '@velmora/core/custom-table/row-filter/field-filter';
import { changedRowState, type RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

export interface RowFilterMenuHandlers {
  /** The Row State that the page shows. */
  view: RowState;
  onSet(key: string, value: FieldFilterValue | null): void;
  onClear(): void;
  onPickView(next: RowState): void;
}

export interface RowFilterMenuFlow {
  /** The React key of a filter's inputs. */
  keyOf(line: { key: string }): string;
  setLine(key: string, value: FieldFilterValue | null): void;
  clearAll(): void;
  pickRowState(next: RowState | null): void;
}

/**
 * The actions of an open 篩選 menu. 「清除篩選」 mounts all inputs again. What the old ones still report, for example after a
 * pause in the typing, is ignored.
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
      const picked = changedRowState(next, view);
      if (picked) onPickView(picked);
    },
  };
}

/** `clears` is the number of times that 「清除篩選」 was pressed since the menu was opened. */
const controlKeyOf = ({ key }: { key: string }, clears: number): string => `${clears}:${key}`;
