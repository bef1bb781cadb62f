import { createStore, type StoreApi } from 'zustand/vanilla';

export interface TableNameState {
  name: string;
  setName(name: string): void;
}

export type TableNameStore = StoreApi<TableNameState>;

/** The name in a table's 基本設定, for one opening of the box. */
export const createTableNameStore = (savedName: string): TableNameStore =>
  createStore((set) => ({ name: savedName, setName: (name) => set({ name }) }));
