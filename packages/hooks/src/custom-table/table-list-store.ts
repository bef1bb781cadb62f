import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableListAnswer } from '@velmora/core/custom-table/table/table-endpoints';
import { readTables } from '@velmora/core/custom-table/table/table-requests';
import { systemTimers } from '@velmora/core/time/timers';
import { withHeldRows } from '@velmora/core/value/with-held-rows';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createStore, type StoreApi } from 'zustand/vanilla';

type Read = () => Promise<TableListAnswer & { isFromDevice?: boolean }>;

export interface TableListState {
  tables: readonly CustomTable[];
  /** What the site sends together with the tables. */
  envelope: Pick<TableListAnswer, 'projects'>;
  loaded: boolean;
  /** Whether the list was read offline. It then does not tell what the person may create. */
  isFromDevice: boolean;
  /** When the list was requested, by the computer's clock. It contains no later changes of others. */
  askedAt: number;
  /** If the list is already being read, waits for that read. */
  reload(read: Read): Promise<void>;
  ensureLoaded(read: Read): Promise<void>;
  /** Replaces a table that was saved. Does nothing if it is not in the list. */
  put(table: CustomTable): void;
  /** Adds a new table. */
  add(table: CustomTable): void;
  /** The next `ensureLoaded` reads the list again. Until then, it stays as it is. */
  expire(): void;
  reset(): void;
}

export type TableListStore = StoreApi<TableListState>;

const NOTHING = { tables: [], envelope: { projects: [] }, loaded: false, isFromDevice: false, askedAt: 0 };

/** The tables that the person may open. All apps on the page use this list. */
export function createTableListStore(): TableListStore {
  return createStore<TableListState>((set, get) => {
    let running: Promise<void> | null = null;

    async function load(read: Read, isRunning: () => boolean) {
      for (;;) {
        const before = get().tables;
        const askedAt = systemTimers.now();
        const { data, projects, isFromDevice = false } = await read();
        if (!isRunning()) return;
        // A table that was saved during the read may be newer than the response, so the list is read again.
        if (get().tables !== before) continue;
        return set({
          tables: withHeldRows(before, data),
          envelope: { projects },
          loaded: true,
          isFromDevice,
          askedAt,
        });
      }
    }

    return {
      ...NOTHING,

      reload(read) {
        if (running) return running;
        const run: Promise<void> = load(read, () => running === run).finally(() => {
          if (running === run) running = null;
        });
        return (running = run);
      },
      ensureLoaded: (read) => (get().loaded ? Promise.resolve() : get().reload(read)),

      put(table) {
        const { tables } = get();
        if (tables.some(({ id }) => id === table.id)) set({ tables: withTable(tables, table) });
      },
      add: (table) => set({ tables: withTable(get().tables, table) }),

      expire: () => set({ loaded: false }),
      reset() {
        running = null;
        set(NOTHING);
      },
    };
  });
}

export interface TableListReads {
  ensureLoaded(): Promise<void>;
  reload(): Promise<void>;
  /** Must be called when the person leaves the app. If the list was read offline, the next app reads it again. */
  leave(): void;
}

export function tableListReadsOver(
  store: TableListStore,
  http: HttpClient,
  isOnline: () => boolean,
): TableListReads {
  const read = async () => {
    const wasOnline = isOnline();
    const answer = await readTables(http);
    // The connection may be lost during the read. The list then comes from the device.
    return { ...answer, isFromDevice: !wasOnline || !isOnline() };
  };
  return {
    ensureLoaded: () => store.getState().ensureLoaded(read),
    reload: () => store.getState().reload(read),
    leave() {
      const { isFromDevice, expire } = store.getState();
      if (isFromDevice) expire();
    },
  };
}

function withTable(tables: readonly CustomTable[], table: CustomTable): CustomTable[] {
  if (tables.some(({ id }) => id === table.id))
    return tables.map((held) => (held.id === table.id ? table : held));
  const place = tables.findIndex((held) => standsBefore(table, held));
  return tables.toSpliced(place < 0 ? tables.length : place, 0, table);
}

/** The site sorts the list by code points, not by the rules of a language. */
function standsBefore(one: CustomTable, other: CustomTable): boolean {
  return one.name === other.name ? one.id < other.id : one.name < other.name;
}
