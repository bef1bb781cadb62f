import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { editTimeOf } from '@velmora/core/custom-data/row/row-age';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { TableView } from '@velmora/core/table-view/table-view';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** A row that was opened by a link in another row. It is shown above the row of the page. */
export interface LinkedRowEntry {
  /** Identifies the dialog. A key is never used twice. */
  key: number;
  row: CustomDataRow;
  view: TableView;
}

type RequestClose = () => Promise<void>;

export interface LinkedRowStackOptions {
  /** Returns null if the person cannot open the row. */
  open(rowId: string): Promise<Pick<LinkedRowEntry, 'row' | 'view'> | null>;
  reread(rowId: string, view: TableView): Promise<CustomDataRow>;
  pageRowId(): string | null;
  onLinkedRowSaved(row: CustomDataRow): void;
  /** Reads the row again that the page itself has open. */
  rereadPageRow(): void;
}

export interface LinkedRowStack {
  /** From bottom to top. */
  store: StoreApi<{ entries: readonly LinkedRowEntry[]; isReading: boolean }>;
  /** Opens the row above the others, or returns to it if it is already open. Resolves to false if it cannot be read. */
  open(rowId: string): Promise<boolean>;
  /** Called if the person closes the dialog of a row that is still being read. */
  stopReading(): void;
  /** Each dialog passes the function that asks it to close, and null when it is removed. */
  holdClose(key: number, requestClose: RequestClose | null): void;
  /** Closes the dialogs above `key`, from the top, until one stays open. With null, closes all. */
  closeAbove(key: number | null): Promise<void>;
  saved(key: number, row: CustomDataRow): void;
  closed(key: number): void;
  /** Pass null for the page's own dialog. */
  isTop(key: number | null): boolean;
  /** Removes all dialogs without a question. Each still saves its changes. */
  empty(): void;
}

/**
 * The rows that were opened by links, starting from the open row of the page. Each is a dialog above the previous one.
 */
export function createLinkedRowStack(options: LinkedRowStackOptions): LinkedRowStack {
  const store = createStore(() => ({ entries: [] as readonly LinkedRowEntry[], isReading: false }));
  const closes = new Map<number, RequestClose>();
  const presses = createLatestGate();
  let lastKey = 0;

  const entriesNow = () => store.getState().entries;
  const setEntries = (entries: readonly LinkedRowEntry[]) => store.setState({ entries });
  const holds = (key: number) => entriesNow().some((entry) => entry.key === key);
  const entryOf = (rowId: string) => entriesNow().find(({ row }) => row.id === rowId);
  function putRow(key: number, row: CustomDataRow): void {
    if (holds(key)) setEntries(entriesNow().map((entry) => (entry.key === key ? { ...entry, row } : entry)));
  }

  /**
   * A window is not notified of its own saves, and the dialog above may have changed this row from the other side of a
   * link. Without reading it again, the next save here would restore the old links.
   */
  async function reread({ key, row, view }: LinkedRowEntry): Promise<void> {
    const fresh = await options.reread(row.id, view).catch(() => null);
    const held = entriesNow().find((entry) => entry.key === key);
    if (!fresh || !held) return;
    const newerBy = editTimeOf(fresh) - editTimeOf(held.row);
    // A save that ended meanwhile may be from the same second. Then the times do not tell which row is older, so it is
    // read once more.
    if (newerBy === 0 && held.row !== row) await reread(held);
    else if (newerBy >= 0) putRow(key, fresh);
  }

  function stopReading(): void {
    presses.begin();
    if (store.getState().isReading) store.setState({ isReading: false });
  }

  function closed(key: number): void {
    closes.delete(key);
    if (!holds(key)) return;
    setEntries(entriesNow().filter((entry) => entry.key !== key));
    const top = entriesNow().at(-1);
    if (top) void reread(top);
    else options.rereadPageRow();
  }

  async function closeAbove(key: number | null): Promise<void> {
    for (;;) {
      const top = entriesNow().at(-1);
      if (!top || top.key === key || (key !== null && !holds(key))) return;
      const requestClose = closes.get(top.key);
      if (requestClose) await requestClose();
      else closed(top.key);
      if (holds(top.key)) return;
    }
  }

  return {
    store,
    async open(rowId) {
      stopReading();
      const shown = entryOf(rowId);
      if (shown || rowId === options.pageRowId()) {
        await closeAbove(shown?.key ?? null);
        return true;
      }
      const isNewest = presses.begin();
      store.setState({ isReading: true });
      const opened = await options.open(rowId);
      // The person may have closed the dialog, or opened another row.
      if (!isNewest()) return true;
      store.setState({
        isReading: false,
        entries: opened ? [...entriesNow(), { key: ++lastKey, ...opened }] : entriesNow(),
      });
      return opened !== null;
    },
    stopReading,
    holdClose(key, requestClose) {
      if (requestClose) closes.set(key, requestClose);
      else closes.delete(key);
    },
    closeAbove,
    saved(key, row) {
      putRow(key, row);
      options.onLinkedRowSaved(row);
    },
    closed,
    isTop: (key) => (entriesNow().at(-1)?.key ?? null) === key,
    empty() {
      stopReading();
      closes.clear();
      if (entriesNow().length > 0) setEntries([]);
    },
  };
}
