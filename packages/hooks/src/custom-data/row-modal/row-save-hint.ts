import type { SaveState } from '@velmora/core/save/debounced-save';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The parts of a row that are saved separately. */
export type RowSaveLine = 'title' | 'fields' | 'body';

export interface SaveHintLine {
  set(state: SaveState): void;
}

export interface RowSaveHint {
  /** The combined state of all parts. */
  store: StoreApi<{ state: SaveState }>;
  title: SaveHintLine;
  fields: SaveHintLine;
  body: SaveHintLine;
}

/** The state of the dialog is the first of these that one of its parts has. */
const WEIGHT: SaveState[] = ['error', 'saving', 'saved', 'idle'];

/** Combines the save states of the parts, so that a successful save of one does not hide that another is not saved. */
export function createRowSaveHint(): RowSaveHint {
  const states: Record<RowSaveLine, SaveState> = { title: 'idle', fields: 'idle', body: 'idle' };
  const store = createStore(() => ({ state: 'idle' as SaveState }));

  const lineOf = (line: RowSaveLine): SaveHintLine => ({
    set(next) {
      states[line] = next;
      const state = WEIGHT.find((each) => Object.values(states).includes(each))!;
      if (state !== store.getState().state) store.setState({ state });
    },
  });
  return { store, title: lineOf('title'), fields: lineOf('fields'), body: lineOf('body') };
}
