import type { SentPermissionFields } from './permission-answer';

/** The properties of a settings form on which its permissions depend. */
export interface FormPermissionSource {
  /** The id of the shown row, a fixed key for a new row, or null if none is open. */
  key: string | null;
  /** The address of the Grant List. Null for people who may not read it. */
  address: string | null;
  paneShown: boolean;
  /** True for a new row. Its list is read at once, because the first save sends it. */
  eager: boolean;
}

export type NewPermissionFields = Required<Pick<SentPermissionFields, 'place' | 'grants'>>;

export const formPermissionShown = (address: string | null | undefined): boolean => Boolean(address);

/** A new address for the same row does not count as a change. */
export const sourceChanges = (previous: FormPermissionSource | null, next: FormPermissionSource): boolean =>
  previous === null ||
  previous.key !== next.key ||
  previous.paneShown !== next.paneShown ||
  formPermissionShown(previous.address) !== formPermissionShown(next.address);

/**
 * Whether the permissions must be read now. `heldKey` is the row whose permissions the form has. `mayReadAgain` is true
 * if the last read has failed and another one would undo no edit.
 */
export const readsFormPermission = (
  { key, address, paneShown, eager }: FormPermissionSource,
  heldKey: string | null,
  mayReadAgain: boolean,
): boolean =>
  (paneShown || eager) &&
  formPermissionShown(address) &&
  key !== null &&
  (heldKey !== key || (paneShown && mayReadAgain));

/** Null until the permissions have been read. */
export const formPermissionNewFields = ({
  place,
  grants,
}: SentPermissionFields): NewPermissionFields | null =>
  place === undefined || grants === undefined ? null : { place, grants };
