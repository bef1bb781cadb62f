/** The kinds of Table View that a device keeps for reading offline. */
export type KeptViewKind = 'board' | 'calendar' | 'dataset';

export interface KeptViewName {
  kind: KeptViewKind;
  viewId: string;
}

/** A record as the site answered it, kept and answered unchanged. */
export type KeptRecord = Record<string, unknown>;

/** One view as this device last read it from the site. */
export interface KeptViewCopy extends KeptViewName {
  view: KeptRecord;
  /** The table that the view shows. */
  table: KeptRecord;
  readAt: string;
  /** Whether the copy holds every row of the view. */
  complete: boolean;
  rowCount: number;
  keptRowCount: number;
  extras: KeptRecord;
}

export interface KeptRange {
  offset: number;
  limit: number;
}

/** What the screens use of the views that this device keeps for reading offline. */
export interface KeptViews {
  readCopies(kind: KeptViewKind): Promise<KeptViewCopy[]>;
  readCopy(kind: KeptViewKind, viewId: string): Promise<KeptViewCopy | null>;
  readRows(kind: KeptViewKind, viewId: string, range: KeptRange): Promise<KeptRecord[]>;
  /** The row as one copy holds it: that of `through` first, else the copy that was read last. */
  readRow(rowId: string, through: KeptViewName | null): Promise<KeptRecord | null>;
  readListRest(kind: KeptViewKind): Promise<{ viewOrder: KeptRecord; projects: KeptRecord[] } | null>;
  /** The events of a calendar's copy that overlap the window. */
  readEvents(viewId: string, window: { startMs: number; endMs: number }): Promise<KeptRecord[]>;
  readUndatedLines(viewId: string, range: KeptRange): Promise<KeptRecord[]>;
  /** Holds the views as on screen until the returned function is called. */
  onScreen(views: KeptViewName[]): () => void;
  /** The views on screen were read again from the site, so their copies are out of date. */
  rereadEnded(views: KeptViewName[]): void;
  opened(kind: KeptViewKind, viewId: string): void;
  /** The site lists these views of the kind; copies of others are dropped. */
  listed(kind: KeptViewKind, viewIds: string[]): void;
}
