import type { PickableFields, PickOption } from '@velmora/core/table-view/picks/pickable-fields';
import {
  offeredOf,
  sameTitlePicks,
  seededTitlePicks,
  titlePickOptions,
  titlePickTokens,
  type TitlePicks,
} from '@velmora/core/table-view/picks/title-picks';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TitlePicksState {
  /** The array stays the same as long as the same fields are picked. */
  picked: TitlePicks;
  choose(values: readonly string[]): void;
}
export type TitlePicksStore = StoreApi<TitlePicksState>;

/** The list of fields in the same dialog. */
export type FieldsStore = Pick<StoreApi<PickableFields>, 'getState' | 'getInitialState' | 'subscribe'>;

/** The fields that are shown as the title, in the settings of a view. A field is left out while it cannot be chosen. */
export function createTitlePicks(
  fields: FieldsStore,
  /** Null for a new view. */
  savedTokens: readonly string[] | null,
): TitlePicksStore {
  let chosen: TitlePicks = seededTitlePicks(fields.getState(), savedTokens);
  const store = createStore<TitlePicksState>((set) => ({
    picked: chosen,
    choose(values) {
      chosen = values;
      set({ picked: offeredOf(fields.getState(), values) });
    },
  }));
  fields.subscribe((list) => {
    const picked = offeredOf(list, chosen);
    if (!sameTitlePicks(picked, store.getState().picked)) store.setState({ picked });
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
