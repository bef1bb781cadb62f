/*
 * Holds what is typed in the dialog for a new table in separate stores for name, place and fields,
 * and presents them to the settings box as parts. The parts and `assemble` read the stores at the
 * moment of the call, so they follow later typing. Names are trimmed on reading, while the store
 * keeps the text as typed.
 */
import type { FieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import {
  fieldDrafts,
  fieldListIsChanged,
  fieldListIsIncomplete,
  heldFormulaLine,
} from '@velmora/core/custom-table/field-editor/field-list';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import { newTableBody, type NewTable } from '@velmora/core/table-view/making/new-table';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createFieldListStore,
  addTypedChoicesAndCollect,
  type FieldListStore,
} from '../../custom-table/field-editor/field-list-store';
import { createTableNameStore, type TableNameStore } from '../../custom-table/table-edit/table-name-store';
import type { BoxPart } from '../settings-box/box-part';

export interface NewTablePlaceState {
  place: string;
  setPlace(place: string): void;
}

export type NewTablePlaceStore = StoreApi<NewTablePlaceState>;

const createNewTablePlaceStore = (): NewTablePlaceStore =>
  createStore((set) => ({ place: PRIVATE_PLACE, setPlace: (place) => set({ place }) }));

export interface NewTablePartsSource {
  /** The first field of the table, for kinds of views that need one. */
  seed?: FieldDraft | null | undefined;
  /** Returns which fields are still missing for this kind of view, as a sentence, or null. */
  requires?: ((fields: readonly FieldDraft[]) => string | null) | undefined;
}

/** The state of the dialog for a new table. */
export interface NewTableParts {
  name: TableNameStore;
  place: NewTablePlaceStore;
  fields: FieldListStore;
  requirementOf(): string | null;
  parts: readonly BoxPart[];
  assemble(): NewTable;
}

export function createNewTableParts({ seed = null, requires }: NewTablePartsSource): NewTableParts {
  const name = createTableNameStore('');
  const place = createNewTablePlaceStore();
  const fields = createFieldListStore();
  fields.getState().start(seed);

  const typedName = () => name.getState().name.trim();
  const placeNow = () => place.getState().place;
  const requirementOf = () => requires?.(fieldDrafts(fields.getState())) ?? null;
  // Spread first in each part, so that a part can replace a default, as the fields do with
  // `blocker`.
  const always = { blocker: () => null, editable: () => true };

  return {
    name,
    place,
    fields,
    requirementOf,
    parts: [
      {
        ...always,
        stores: [name, place],
        piece: () => ({ name: typedName(), place: placeNow() }),
        // A name of spaces alone is not a change, but another place is one even without a name.
        dirty: () => typedName() !== '' || placeNow() !== PRIVATE_PLACE,
        incomplete: () => typedName() === '',
      },
      {
        ...always,
        stores: [fields],
        // Gets the store itself, unlike the checks below, which work on its current state.
        piece: () => addTypedChoicesAndCollect(fields),
        blocker: () => heldFormulaLine(fields.getState()),
        dirty: () => fieldListIsChanged(fields.getState()),
        incomplete: () => fieldListIsIncomplete(fields.getState()),
      },
      {
        ...always,
        stores: [fields],
        // This part adds no data. It is there to keep the dialog incomplete while the kind of view
        // lacks fields, and it leaves reporting changes to the part above, which has the same
        // store.
        piece: () => ({}),
        dirty: () => false,
        incomplete: () => requirementOf() !== null,
      },
    ],
    assemble: () => newTableBody(typedName(), placeNow(), addTypedChoicesAndCollect(fields)),
  };
}
