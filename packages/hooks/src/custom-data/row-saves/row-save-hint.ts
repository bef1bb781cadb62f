import type { SaveState } from '@velmora/core/save/debounced-save';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** What a box saves apart from the rest. */
export type RowSaveLine = 'title' | 'fields' | 'body';

export interface SaveHintLine {
  set(state: SaveState): void;
}

export interface RowSaveHint {
  /** One state for the whole box. */
  store: StoreApi<{ state: SaveState }>;
  title: SaveHintLine;
  fields: SaveHintLine;
  body: SaveHintLine;
}

/** From the state that outweighs the others to the one that says least. */
const WEIGHT: SaveState[] = ['error', 'saving', 'saved', 'idle'];

/** A good save of one part must not hide that another part is not saved yet. */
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
