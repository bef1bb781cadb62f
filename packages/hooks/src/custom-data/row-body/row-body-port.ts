import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { ViewRef } from '@velmora/core/table-view/view-ref';

/** What the dialog tells the live body of the open row. */
export interface RowBodyPortState {
  /** Null for a new row that is not saved yet. */
  rowId: string | null;
  /** The view in which the row is open. */
  through: ViewRef | null;
  bodyRequired: boolean;
}

/** What the dialog knows about the body. A body that was not read must not count as empty. */
export interface RowBodySnapshot {
  loaded: boolean;
  /** Only computed if 內容 is required in the view. */
  filled: boolean;
}

/** The functions of the live body that is on the screen. */
export interface RowBodyHandle {
  /** Sends the unsent changes, and resolves when that has ended. Never rejects. */
  flush(): Promise<void>;
  /**
   * Whether the site may lack something that was written here. After `stop`, what the window still sends does not
   * count.
   */
  waiting(): boolean;
  /** Shows a body that was restored from 版本紀錄, and saves it like an edit. */
  showRestoredBody(body: BodyDoc): void;
  /** Stops the live body. The window sends its unsent changes. */
  stop(): void;
}

/**
 * Connects the dialog of a row with its live body. The dialog creates one, and each mounted live body attaches to it.
 * The live body decides when the Cached Copy may be saved, and the dialog saves it.
 */
export interface RowBodyPort {
  state(): RowBodyPortState;
  subscribe(listener: (state: RowBodyPortState, previous: RowBodyPortState) => void): () => void;
  /**
   * Returns the id of the row. A new row is created first. If a required card is empty, marks it and rejects with
   * `RequiredCardEmpty`.
   */
  requireRow(): Promise<string>;
  /**
   * Whether the new row must not be created only because of its body: a required card is empty, or nobody has typed
   * yet.
   */
  isBodyHeldBack(): boolean;
  saveCopy(json: BodyDoc): Promise<void>;
  /** Called when another window may have changed the row. */
  rowTouched(): void;
  /**
   * Called when this window has changed the body. `seed` means the Default Value of a new row, for which no row is
   * created.
   */
  docChanged(kind: 'seed' | 'edit', snapshot: RowBodySnapshot): void;
  /** Called for other changes of the body, for example by a colleague or because it was read. */
  bodyChanged(snapshot: RowBodySnapshot): void;
  /** Returns the function that detaches it. */
  attach(handle: RowBodyHandle): () => void;
}
