/** How the address of a page reads and changes which views are shown. */
export interface AddressPick {
  /**
   * In the order in which they were picked. If none is picked, a page that can show several views shows all of them,
   * and a page that can show only one shows none.
   */
  pickedIds(): readonly string[];
  /** Picks only this view. Null picks none. */
  choose(id: string | null): void;
  /** Ticks exactly these views in the list, so that the page shows all of them. Missing if it can only show one. */
  tick?(ids: readonly string[]): void;
  /** False if the view does not exist. True if that is not known, because the site cannot be reached. */
  lists(id: string): boolean;
  /** Resolves once the tables and views of the page are loaded. Rejects if they cannot be read. */
  ensureLoaded(): Promise<unknown>;
  /** Calls the listener at each change. Returns the function that unsubscribes. */
  subscribe(listener: (ids: readonly string[]) => void): () => void;
}

/**
 * `unread`: the row cannot be read, or another one was requested meanwhile. `no-view`: no view of the page contains it.
 */
export type RowOpening = 'opened' | 'unread' | 'no-view';

/** How the address of a page opens and closes the dialog of a row. */
export interface AddressRow {
  /** The id of the open row. Null if none is open, and for a new row without an id. */
  opened(): string | null;
  open(rowId: string, viewId: string | null): Promise<RowOpening> | RowOpening;
  /** Called when the row is no longer in the address. */
  close(): void;
  /** Called when the person leaves the page. */
  putAway?(): void;
  /** Calls the listener with the id of the open row at each change. Returns the function that unsubscribes. */
  subscribe(listener: (rowId: string | null) => void): () => void;
}
