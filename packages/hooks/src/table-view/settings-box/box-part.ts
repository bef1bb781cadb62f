import type { Observable } from '../../shared/use-value-from-stores';

/** One part of a settings dialog. The functions are called again each time, and use the current state of the stores. */
export interface BoxPart {
  /** All stores on which the results of the functions depend. */
  stores: readonly Observable[];
  /** What the part adds to the body of the save request. */
  piece(): Record<string, unknown>;
  /** Whether something has changed since the dialog was opened. */
  dirty(): boolean;
  /** A message that is shown and prevents saving, or null. */
  blocker(): string | null;
  /** Whether a required value is missing. Prevents saving without a message. */
  incomplete?(): boolean;
  /** Whether the part is still reading its data. Prevents saving without a message. */
  waiting?(): boolean;
  /** Whether the person may change this part. */
  editable(): boolean;
}

type Parts = readonly BoxPart[];

export const boxCanSave = (parts: Parts): boolean =>
  parts.every((part) => part.blocker() === null && !part.incomplete?.() && !part.waiting?.());

/** 儲存 is only shown if the person may change something. */
export const isBoxEditable = (parts: Parts): boolean => parts.some((part) => part.editable());

/** Whether there are unsaved changes. */
export const boxDirty = (parts: Parts): boolean => parts.some((part) => part.dirty());

/** The refusal of the last save, or the message that prevents the next one. */
export const boxShownError = ({ sendError }: { sendError: string }, parts: Parts): string =>
  sendError || (parts.map((part) => part.blocker()).find((line) => line !== null) ?? '');
