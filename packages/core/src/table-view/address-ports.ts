/** The views that a page shows, as its address reads and changes them. */
export interface AddressPick {
  /** In the order of the pick. Empty when the page shows every view, or none on a page that shows one at a time. */
  pickedIds(): readonly string[];
  /** Picks this view alone; null picks none. */
  choose(id: string | null): void;
  /** Picks several views, on a page that can. */
  tick?(ids: readonly string[]): void;
  lists(id: string): boolean;
  /** Resolves once the page's lists are in, and rejects when they cannot be read. */
  ensureLoaded(): Promise<unknown>;
  /** True while the list holds only what the device keeps. */
  listIsPartial?(): boolean;
  /** Tells of each pick. Returns the function that unsubscribes. */
  subscribe(listener: (ids: readonly string[]) => void): () => void;
}

/** `unread`: it cannot be read, or is no longer the row asked for. `no-view`: no view of the page shows it. */
export type RowOpening = 'opened' | 'unread' | 'no-view';

/** The box of one row, as the page's address reads and changes it. */
export interface AddressRow {
  /** Null also for a new row that has no id yet. */
  opened(): string | null;
  open(rowId: string, viewId: string | null): Promise<RowOpening> | RowOpening;
  /** The row has left the address. */
  close(): void;
  /** The page is being left. */
  putAway?(): void;
  /** Tells the id of the open row whenever it changes. Returns the function that unsubscribes. */
  subscribe(listener: (rowId: string | null) => void): () => void;
}
