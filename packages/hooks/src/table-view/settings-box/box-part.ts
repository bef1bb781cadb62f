import type { Observable } from '../../shared/use-stores-answer';

/** One part of what a settings box saves. Its answers are asked anew each time, over its stores as they stand. */
export interface BoxPart {
  /** All that the answers read. */
  stores: readonly Observable[];
  /** What the part adds to the body of the save. */
  piece(): Record<string, unknown>;
  /** Something changed since the box opened. */
  dirty(): boolean;
  /** A sentence that holds the save and is shown. */
  blocker(): string | null;
  /** Something is missing. This holds the save without words, as `waiting` does. */
  incomplete?(): boolean;
  /** A read that the part needs has not ended. */
  waiting?(): boolean;
  /** The reader may change this part. */
  editable(): boolean;
}

type Parts = readonly BoxPart[];

export const boxCanSave = (parts: Parts): boolean =>
  parts.every((part) => part.blocker() === null && !part.incomplete?.() && !part.waiting?.());

/** 儲存 is for readers who may change something. */
export const boxDrawn = (parts: Parts): boolean => parts.some((part) => part.editable());

/** The box holds changes that are not saved. */
export const boxDirty = (parts: Parts): boolean => parts.some((part) => part.dirty());

/** The refusal of the last save, or what holds the next one. */
export const boxShownError = ({ sendError }: { sendError: string }, parts: Parts): string =>
  sendError || (parts.map((part) => part.blocker()).find((line) => line !== null) ?? '');
