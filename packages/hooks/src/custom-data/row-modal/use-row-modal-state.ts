import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import type { SaveState } from '@velmora/core/save/debounced-save';
import { useStore } from 'zustand';
import type { RowBirth } from '../row-saves/row-birth';
import type { RowModal } from './row-modal';

// Each hook reads one value, so that typing in the title does not redraw the fields.

export const useRowTitleDraft = ({ saves }: Pick<RowModal, 'saves'>): string =>
  useStore(saves.title.store, ({ draft }) => draft);

export const useRowPendingValues = ({ fields }: Pick<RowModal, 'fields'>): FieldValues =>
  useStore(fields.store, ({ pending }) => pending);

export const useRowSaveState = ({ hint }: Pick<RowModal, 'hint'>): SaveState =>
  useStore(hint.store, ({ state }) => state);

export const useRowIsGone = ({ gone }: Pick<RowModal, 'gone'>): boolean =>
  useStore(gone, ({ isGone }) => isGone);

/** `rowId` is that of the row that the page holds, which hears of the new id a moment later. */
export const useRowIsDraft = ({ store }: RowBirth, rowId: string | null): boolean =>
  useStore(store, ({ bornId }) => (rowId ?? bornId) === null);
