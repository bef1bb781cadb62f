import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TableNameState {
  name: string;
  setName(name: string): void;
}

export type TableNameStore = StoreApi<TableNameState>;

/** The name of a table in 基本設定, while the dialog is open. */
export const createTableNameStore = (savedName: string): TableNameStore =>
  createStore((set) => ({ name: savedName, setName: (name) => set({ name }) }));
