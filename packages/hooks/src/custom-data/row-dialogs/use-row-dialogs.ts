import { useStore } from 'zustand';
import type { RowTableChange } from '../row-modal/row-table-change';
import type { RowConvertStore } from './row-convert-store';
import type { RowHistoryStore } from './row-history-store';
import type { RowShareBoxStore } from './row-share-box-store';

export const useRowTableChange = ({ store }: RowTableChange) => ({
  open: useStore(store, ({ open }) => open),
  busy: useStore(store, ({ busy }) => busy),
});

export const useRowConvert = (store: RowConvertStore) => ({
  open: useStore(store, ({ open }) => open),
  busy: useStore(store, ({ busy }) => busy),
  error: useStore(store, ({ error }) => error),
  start: useStore(store, ({ start }) => start),
  close: useStore(store, ({ close }) => close),
  convert: useStore(store, ({ convert }) => convert),
});

export const useRowHistory = (store: RowHistoryStore) => ({
  isOpen: useStore(store, ({ isOpen }) => isOpen),
  open: useStore(store, ({ open }) => open),
  close: useStore(store, ({ close }) => close),
  beforeRead: useStore(store, ({ beforeRead }) => beforeRead),
  beforeRestore: useStore(store, ({ beforeRestore }) => beforeRestore),
  onRestored: useStore(store, ({ onRestored }) => onRestored),
});

export const useRowShareBox = (store: RowShareBoxStore) => ({
  isOpen: useStore(store, ({ isOpen }) => isOpen),
  open: useStore(store, ({ open }) => open),
  close: useStore(store, ({ close }) => close),
  onChanged: useStore(store, ({ onChanged }) => onChanged),
});
