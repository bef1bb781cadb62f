/** When the body of any row in a table last changed at the site, as far as the device knows. */
export type BodiesMark = { known: false } | { known: true; bodiesChangedAt: string };

/** The device's copy of a row's body, with which the row opens before the site has responded. */
export interface RowBodyCopy {
  tableId: string;
  /** The updates in the site's log up to `lastId`, each in base64, the oldest first. */
  updates: string[];
  lastId: number | null;
  /** Updates that were sent or received after the log was read, in that order. */
  extra: string[];
  /** The whole body as the site last saved it. */
  content: unknown;
  mark: BodiesMark;
}

/** A body with a longer log is not stored on the device, but read from the site each time. */
export const ROW_BODY_COPY_MAX_CHARACTERS = 4_000_000;

export const UNKNOWN_BODIES_MARK: BodiesMark = { known: false };

/** Whether no body changed between the two marks. False if one of the times is unknown. */
export function sameKnownBodiesMark(one: BodiesMark, other: BodiesMark): boolean {
  return one.known && other.known && one.bodiesChangedAt === other.bodiesChangedAt;
}

export function rowBodyCopySize(copy: Pick<RowBodyCopy, 'updates' | 'extra'>): number {
  return [...copy.updates, ...copy.extra].reduce((size, text) => size + text.length, 0);
}
