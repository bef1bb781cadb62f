import type { ViewRef } from '@velmora/core/table-view/view-ref';
import type { BodyDoc } from '@velmora/core/document/body-doc';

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
  /** Nothing while no editor is drawn. */
  readBody(): BodyDoc | null | undefined | Promise<BodyDoc | null | undefined>;
  stop(): void;
  /** Puts a restored body into the editor. Null when nothing was put in. */
  landRestoredBody(body: BodyDoc): BodyDoc | null;
}

/** The one way between a row's box and its live body. The box keeps one; each mount of its screen attaches to it. */
export interface RowBodyPort {
  state(): RowBodyPortState;
  subscribe(listener: (state: RowBodyPortState, previous: RowBodyPortState) => void): () => void;
  /** The row's id. Makes a new row first, and fails with `HeldBirth` while a required card keeps it back. */
  requireRow(): Promise<string>;
  /** An upload was refused because a required card is empty: the box shows which. */
  uploadHeld(): void;
  /** Another window changed the row's title or fields. */
  rowTouched(): void;
  /** This window changed the body. `seed` is the Default Value of a new row, which by itself makes no row. */
  docChanged(kind: 'seed' | 'edit', snapshot: RowBodySnapshot): void;
  /** The body changed in another way, such as by a colleague or because it was read. */
  bodyChanged(snapshot: RowBodySnapshot): void;
  /** The Cached Copy that came with the log. */
  storedCopy(json: BodyDoc): void;
  /** This window put a body into the log that was written outside any editor. */
  claimedOutside(json: BodyDoc): void;
  /** The body as it stood when the editor was taken down. */
  lastBody(json: BodyDoc): void;
  /** Returns the release. */
  attach(handle: RowBodyHandle): () => void;
}
