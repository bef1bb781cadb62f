import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** What a page reads and does for its new row. Each is asked at the moment that it is needed. */
export interface NewRowRequestParts {
  /** Resolves once the page's lists are in, and rejects when they cannot be read. */
  ensureLoaded(): Promise<unknown>;
  /** The address still decides which views the page opens on. */
  settling(): boolean;
  /** A box stands over the page. */
  boxOpen(): boolean;
  rowState(): RowState;
  /** Picks 一般, where new rows stand. */
  backToRows(): void;
  /** Why the page makes no row now. */
  refusal(): string | null;
  warn(line: string): void;
  start(): void;
}

export interface NewRowRequestState {
  waiting: boolean;
  listsLoaded: boolean;
  /** Somebody asked for a new row of the page, with a menu that knows nothing of what the page shows. */
  ask(): void;
  /** Something that held the request back may have changed. */
  settle(): void;
}

/** Holds the request for a new row until the page can carry it out, and carries it out once. */
export function createNewRowRequest(parts: NewRowRequestParts): StoreApi<NewRowRequestState> {
  const asks = createLatestGate();

  return createStore<NewRowRequestState>((set, get) => ({
    waiting: false,
    listsLoaded: false,

    ask() {
      const isNewest = asks.begin();
      set({ waiting: true, listsLoaded: false });
      parts.ensureLoaded().then(
        () => {
          if (!isNewest()) return;
          set({ listsLoaded: true });
          get().settle();
        },
        () => {
          if (isNewest()) set({ waiting: false });
        },
      );
    },

    settle() {
      const { waiting, listsLoaded } = get();
      if (!waiting || !listsLoaded || parts.settling() || parts.boxOpen()) return;
      set({ waiting: false });
      if (parts.rowState() !== 'rows') parts.backToRows();
      const refusal = parts.refusal();
      if (refusal === null) parts.start();
      else parts.warn(refusal);
    },
  }));
}
