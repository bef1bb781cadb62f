import type { PermissionFields } from './permission-answer';

/** What a settings form says of itself at each draw. */
export interface FormPermissionSource {
  /** The row shown: its id, a fixed key for a new row, or null when none is open. */
  key: string | null;
  /** Where the Grant List is read. Null for a reader who may not read it. */
  address: string | null;
  paneShown: boolean;
  /** The row is new, so its list is read at once: its first save carries it. */
  eager: boolean;
}

export type NewPermissionFields = Required<Pick<PermissionFields, 'place' | 'grants'>>;

export const formPermissionShown = (address: string | null | undefined): boolean => Boolean(address);

/** Another address on the same row is no change. */
export const sourceChanges = (previous: FormPermissionSource | null, next: FormPermissionSource): boolean =>
  previous === null ||
  previous.key !== next.key ||
  previous.paneShown !== next.paneShown ||
  formPermissionShown(previous.address) !== formPermissionShown(next.address);

export const readsFormPermission = (
  { key, address, paneShown, eager }: FormPermissionSource,
  heldKey: string | null,
  mayReadAgain: boolean,
): boolean =>
  (paneShown || eager) &&
  formPermissionShown(address) &&
  key !== null &&
  (heldKey !== key || (paneShown && mayReadAgain));

/** Null until the read has answered, and while it fails. */
export const formPermissionNewFields = ({ place, grants }: PermissionFields): NewPermissionFields | null =>
  place === undefined || grants === undefined ? null : { place, grants };
