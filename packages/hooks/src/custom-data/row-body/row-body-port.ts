import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { ViewRef } from '@velmora/core/table-view/view-ref';

/** What the live body of an open row is told of its box. */
export interface RowBodyPortState {
  /** Null for a new row that the site does not hold yet. */
  rowId: string | null;
  through: ViewRef | null;
  bodyRequired: boolean;
}

/** What the box knows of its body. An unread body must not count as an empty one. */
export interface RowBodySnapshot {
  loaded: boolean;
  /** Worked out only while the view requires 內容. */
  filled: boolean;
}

/** What the box may ask of the live body that is on screen. */
export interface RowBodyHandle {
  /** Sends what waits, and settles when that has ended. Never rejects. */
  flush(): Promise<void>;
  /** Whether the site may lack what was written here. */
  waiting(): boolean;
  landRestoredBody(body: BodyDoc): void;
  /** What is still unsent passes to the window's owed sends. */
  stop(): void;
}

/**
 * The one way between a row's box and its live body. The box keeps one; each mount of its screen attaches to it. The
 * live body decides when the Cached Copy may be saved, and the box saves it.
 */
export interface RowBodyPort {
  state(): RowBodyPortState;
  subscribe(listener: (state: RowBodyPortState, previous: RowBodyPortState) => void): () => void;
  /** The row's id. Makes a new row first, and fails with `HeldBirth` while a required card keeps it back. */
  requireRow(): Promise<string>;
  /** True while the body alone may not make the new row: a required card is empty, or nobody has typed yet. */
  holdsBody(): boolean;
  saveCopy(json: BodyDoc): Promise<void>;
  /** An upload was refused because a required card is empty: the box shows which. */
  uploadHeld(): void;
  /** Another window changed the row's title or fields. */
  rowTouched(): void;
  /** This window changed the body. `seed` is the Default Value of a new row, which by itself makes no row. */
  docChanged(kind: 'seed' | 'edit', snapshot: RowBodySnapshot): void;
  /** The body changed in another way, such as by a colleague or because it was read. */
  bodyChanged(snapshot: RowBodySnapshot): void;
  /** Returns the release. */
  attach(handle: RowBodyHandle): () => void;
}
