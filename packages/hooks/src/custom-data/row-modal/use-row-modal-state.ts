import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import type { SaveState } from '@velmora/core/save/debounced-save';
import { useStore } from 'zustand';
import type { RowCreation } from './row-creation';
import type { RowModal } from './row-modal';

// Each hook selects one value, so that typing in the title does not draw the fields again.

export const useRowTitleDraft = ({ saves }: Pick<RowModal, 'saves'>): string =>
  useStore(saves.title.store, ({ draft }) => draft);

export const useRowPendingValues = ({ fields }: Pick<RowModal, 'fields'>): FieldValues =>
  useStore(fields.store, ({ pending }) => pending);

export const useRowSaveState = ({ hint }: Pick<RowModal, 'hint'>): SaveState =>
  useStore(hint.store, ({ state }) => state);

export const useRowIsGone = ({ gone }: Pick<RowModal, 'gone'>) => useStore(gone);

/**
 * `rowId` is the id of the row that the page shows. After a new row was created, it changes a moment later than the
 * store.
 */
export const useRowIsDraft = ({ store }: RowCreation, rowId: string | null): boolean =>
  useStore(store, ({ createdId }) => (rowId ?? createdId) === null);
