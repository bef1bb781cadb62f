/*
 * Connects React components to the stores of a row's dialogs. The hooks subscribe without a
 * selector, so a component renders again whenever any part of its store's state changes.
 */
import { useStore } from 'zustand';
import type { RowTableChange } from '../row-modal/row-table-change';
import type { RowConvertStore } from './row-convert-store';
import type { RowHistoryStore } from './row-history-store';
import type { RowShareBoxStore } from './row-share-box-store';

// A box shows everything that its store holds.
export const useRowTableChange = ({ store }: RowTableChange) => useStore(store);
export const useRowConvert = (store: RowConvertStore) => useStore(store);
export const useRowHistory = (store: RowHistoryStore) => useStore(store);
export const useRowShareBox = (store: RowShareBoxStore) => useStore(store);
