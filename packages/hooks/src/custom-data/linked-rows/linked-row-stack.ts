import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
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

/** What the stack may ask of a dialog. */
export interface StackedDialog {
  requestClose(): Promise<void>;
  readAgain(): Promise<void>;
}

export interface LinkedRowStackOptions {
  /** Returns null if the person cannot open the row. */
  open(rowId: string): Promise<Pick<LinkedRowEntry, 'row' | 'view'> | null>;
  pageRowId(): string | null;
  onLinkedRowSaved(row: CustomDataRow): void;
}

export interface LinkedRowStack {
  /** From bottom to top. */
  store: StoreApi<{ entries: readonly LinkedRowEntry[]; isReading: boolean }>;
  /** Opens the row above the others, or returns to it if it is already open. Resolves to false if it cannot be read. */
  open(rowId: string): Promise<boolean>;
  /** Called if the person closes the dialog of a row that is still being read. */
  stopReading(): void;
  /** Called by each dialog when it is mounted, and with null when it is removed. The page's own has the key null. */
  hold(key: number | null, dialog: StackedDialog | null): void;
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
  const dialogs = new Map<number | null, StackedDialog>();
  const presses = createLatestGate();
  let lastKey = 0;

  const entriesNow = () => store.getState().entries;
  const setEntries = (entries: readonly LinkedRowEntry[]) => store.setState({ entries });
  const holds = (key: number) => entriesNow().some((entry) => entry.key === key);
  const entryOf = (rowId: string) => entriesNow().find(({ row }) => row.id === rowId);
  function putRow(key: number, row: CustomDataRow): void {
    if (holds(key)) setEntries(entriesNow().map((entry) => (entry.key === key ? { ...entry, row } : entry)));
  }

  function stopReading(): void {
    presses.begin();
    if (store.getState().isReading) store.setState({ isReading: false });
  }

  function closed(key: number): void {
    dialogs.delete(key);
    if (!holds(key)) return;
    setEntries(entriesNow().filter((entry) => entry.key !== key));
    // A window is not notified of its own saves, and the dialog above may have changed this row from the other side of a
    // link. Without reading it again, the next save here would restore the old links.
    void dialogs.get(entriesNow().at(-1)?.key ?? null)?.readAgain();
  }

  async function closeAbove(key: number | null): Promise<void> {
    for (;;) {
      const top = entriesNow().at(-1);
      if (!top || top.key === key || (key !== null && !holds(key))) return;
      const dialog = dialogs.get(top.key);
      if (dialog) await dialog.requestClose();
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
    hold(key, dialog) {
      if (dialog) dialogs.set(key, dialog);
      else dialogs.delete(key);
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
      if (entriesNow().length > 0) setEntries([]);
    },
  };
}
