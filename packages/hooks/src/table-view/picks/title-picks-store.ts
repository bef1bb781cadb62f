import type { PickableFields, PickOption } from '@velmora/core/table-view/picks/pickable-fields';
import {
  chosenTitlePicks,
  seededTitlePicks,
  titlePickOptions,
  titlePicksAfterListChange,
  titlePickTokens,
  type HeldTitlePicks,
} from '@velmora/core/table-view/picks/title-picks';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TitlePicksState extends HeldTitlePicks {
  choose(values: readonly string[]): void;
}
export type TitlePicksStore = StoreApi<TitlePicksState>;

/** The list of fields in the same dialog. */
export type FieldsStore = Pick<StoreApi<PickableFields>, 'getState' | 'getInitialState' | 'subscribe'>;

/**
 * The fields that are shown as the title, in the settings of a view. They are updated when the list of fields is
 * edited.
 */
export function createTitlePicks(
  fields: FieldsStore,
  /** Null for a new view. */
  savedTokens: readonly string[] | null,
): TitlePicksStore {
  const store = createStore<TitlePicksState>((set) => ({
    picked: seededTitlePicks(fields.getState(), savedTokens),
    heldTitleAt: null,
    choose: (values) => set({ picked: chosenTitlePicks(fields.getState(), values) }),
  }));
  fields.subscribe((list, before) => {
    const held = store.getState();
    const next = titlePicksAfterListChange(held, list, before);
    if (next.picked !== held.picked || next.heldTitleAt !== held.heldTitleAt) store.setState(next);
  });
  return store;
}

/** The chosen fields in the form in which they are saved. */
export const titlePicksTokens = (store: TitlePicksStore, fields: FieldsStore): string[] =>
  titlePickTokens(store.getState().picked, fields.getState());

export interface TitlePicksControl {
  values: readonly string[];
  options: readonly PickOption[];
  choose(values: readonly string[]): void;
}

export function useTitlePicks(store: TitlePicksStore, fields: FieldsStore): TitlePicksControl {
  const values = useStore(store, ({ picked }) => picked);
  const order = useStore(fields, (list) => list.order);
  const drafts = useStore(fields, (list) => list.drafts);
  const builtinHidden = useStore(fields, (list) => list.builtinHidden);
  const builtinLabels = useStore(fields, (list) => list.builtinLabels);
  const options = useMemo(
    () => titlePickOptions({ order, drafts, builtinHidden, builtinLabels }),
    [order, drafts, builtinHidden, builtinLabels],
  );
  return { values, options, choose: store.getState().choose };
}
