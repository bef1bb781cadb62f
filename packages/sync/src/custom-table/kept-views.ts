/** The kinds of Table Views that a device stores for offline use. */
export type KeptViewKind = 'board' | 'calendar' | 'dataset';

export interface KeptViewName {
  kind: KeptViewKind;
  viewId: string;
}

/** A record from the site, stored and returned unchanged. */
export type KeptRecord = Record<string, unknown>;

/** One view as this device has last read it from the site. */
export interface KeptViewCopy extends KeptViewName {
  view: KeptRecord;
  /** The table to which the view belongs. */
  table: KeptRecord;
  readAt: string;
  /** Whether the copy has all rows of the view. */
  complete: boolean;
  rowCount: number;
  keptRowCount: number;
  extras: KeptRecord;
}

export interface KeptRange {
  offset: number;
  limit: number;
}

/** The functions for screens that use the views stored on this device for offline use. */
export interface KeptViews {
  readCopies(kind: KeptViewKind): Promise<KeptViewCopy[]>;
  readCopy(kind: KeptViewKind, viewId: string): Promise<KeptViewCopy | null>;
  readRows(kind: KeptViewKind, viewId: string, range: KeptRange): Promise<KeptRecord[]>;
  /**
   * Returns a row from one of the copies: from that of the view `through` if possible, and otherwise from the copy
   * that was read last.
   */
  readRow(rowId: string, through: KeptViewName | null): Promise<KeptRecord | null>;
  /** Returns the order of the views and their projects, which the site sends together with the list of views. */
  readViewListInfo(kind: KeptViewKind): Promise<{ viewOrder: KeptRecord; projects: KeptRecord[] } | null>;
  /** Returns the events of a calendar's copy that overlap the given period. */
  readEvents(viewId: string, window: { startMs: number; endMs: number }): Promise<KeptRecord[]>;
  readUndatedLines(viewId: string, range: KeptRange): Promise<KeptRecord[]>;
  /** Marks the views as being on the screen until the returned function is called. */
  onScreen(views: KeptViewName[]): () => void;
  /**
   * Must be called when a screen has read the views from the site again, because their copies are then out of date.
   */
  rereadEnded(views: KeptViewName[]): void;
  /** Must be called when the person opens a view. The device stores the views that were opened last. */
  opened(kind: KeptViewKind, viewId: string): void;
  /** Must be called with all views of a kind that the site lists. Copies of other views of this kind are deleted. */
  listed(kind: KeptViewKind, viewIds: string[]): void;
}
