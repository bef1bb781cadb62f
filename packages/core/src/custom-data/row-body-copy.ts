/** What the device can tell of when any row body of one table last changed at the site. */
export type BodiesMark = { known: false } | { known: true; bodiesChangedAt: string };

/** What the device keeps of one table row's body, so that it opens without waiting for the site. */
export interface RowBodyCopy {
  tableId: string;
  /** The updates of the site's log up to `lastId`, each in base64, oldest first. */
  updates: string[];
  lastId: number | null;
  /** Updates sent from this device or heard from others since the log was read, in the order added. */
  extra: string[];
  /** The body as the site last wrote it out. */
  content: unknown;
  mark: BodiesMark;
}

/** A longer log gets no copy: its row is read whole from the site each time. */
export const ROW_BODY_COPY_MAX_CHARACTERS = 4_000_000;

export const UNKNOWN_BODIES_MARK: BodiesMark = { known: false };

/** False when a time is not known: the bodies may have changed in between. */
export function sameKnownBodiesMark(one: BodiesMark, other: BodiesMark): boolean {
  return one.known && other.known && one.bodiesChangedAt === other.bodiesChangedAt;
}

export function rowBodyCopySize(copy: Pick<RowBodyCopy, 'updates' | 'extra'>): number {
  return [...copy.updates, ...copy.extra].reduce((size, text) => size + text.length, 0);
}
