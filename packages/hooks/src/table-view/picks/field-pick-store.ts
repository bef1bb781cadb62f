import {
  fieldPickChoices,
  fieldPickOptions,
  seededFieldPick,
  type FieldPick,
} from '@velmora/core/table-view/picks/field-picks';
import type { PickOption } from '@velmora/core/table-view/picks/pickable-fields';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { FieldsStore } from './title-picks-store';

export interface FieldPickState {
  /** The object stays the same as long as the same field is chosen. */
  picked: FieldPick | null;
  choose(key: string | null): void;
}
export type FieldPickStore = StoreApi<FieldPickState>;

/** The choice of a field in the settings of a view. It counts as none while the field cannot be chosen. */
export function createFieldPick(
  fields: FieldsStore,
  types: readonly string[],
  savedFieldId: number | null,
): FieldPickStore {
  const picks = new Map<string, FieldPick>();
  const pickOf = (key: string | null) => {
    if (key === null) return null;
    const pick = picks.get(key) ?? { key, id: fields.getState().drafts[key]?.id ?? null };
    picks.set(key, pick);
    return pick;
  };

  let chosen = seededFieldPick(fields.getState(), types, savedFieldId);
  const pickedNow = () =>
    pickOf(fieldPickChoices(fields.getState(), types).find((key) => key === chosen) ?? null);

  const store = createStore<FieldPickState>((set) => ({
    picked: pickedNow(),
    choose(key) {
      chosen = key;
      set({ picked: pickedNow() });
    },
  }));
  fields.subscribe(() => store.setState({ picked: pickedNow() }));
  return store;
}

export interface FieldPickControl {
  /** The client key of the chosen field. */
  value: string | null;
  options: readonly PickOption[];
  choose(key: string | null): void;
  hasChoices: boolean;
}

export function useFieldPick(
  store: FieldPickStore,
  fields: FieldsStore,
  /** Must be the same array at each render. */
  types: readonly string[],
): FieldPickControl {
  const value = useStore(store, ({ picked }) => picked?.key ?? null);
  const order = useStore(fields, (list) => list.order);
  const drafts = useStore(fields, (list) => list.drafts);
  const options = useMemo(() => fieldPickOptions({ order, drafts }, types), [order, drafts, types]);
  return { value, options, choose: store.getState().choose, hasChoices: options.length > 0 };
}
