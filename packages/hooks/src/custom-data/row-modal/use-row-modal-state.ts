import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import { useStore } from 'zustand';
import type { RowCreation } from './row-creation';
import type { RowModal } from './row-modal';

export const useRowPendingValues = ({ fields }: Pick<RowModal, 'fields'>): FieldValues =>
  useStore(fields.store, ({ pending }) => pending);

/**
 * `rowId` is the id of the row that the page shows. After a new row was created, it changes a moment later than the
 * store.
 */
export const useRowIsDraft = ({ store }: RowCreation, rowId: string | null): boolean =>
  useStore(store, ({ createdId }) => (rowId ?? createdId) === null);
