import { fullDateTime } from '../time/relative-time';

/** The device's copy of a view, for use offline. */
interface KeptCopy {
  readAt: string;
  complete: boolean;
  /** Null if the site did not count the rows. */
  rowCount: number | null;
  keptRowCount: number;
}

/** The information about these copies that a page shows while offline. */
export interface KeptCopiesShown {
  /** When the oldest copy was read. */
  readAt: string | null;
  /** Whether a view has more rows than the device has stored. */
  firstBatchOnly: boolean;
  /** Whether one of the shown views is not stored. */
  partlyKept: boolean;
}

export function keptCopiesShown(copies: readonly KeptCopy[] | null, viewCount: number): KeptCopiesShown {
  if (!copies) return { readAt: null, firstBatchOnly: false, partlyKept: false };
  const [oldest] = copies
    .map(({ readAt }) => readAt)
    .toSorted((one, other) => Date.parse(one) - Date.parse(other));
  return {
    readAt: oldest ?? null,
    firstBatchOnly: copies.some(({ rowCount, keptRowCount, complete }) =>
      rowCount === null ? !complete : rowCount > keptRowCount,
    ),
    partlyKept: viewCount > 1 && copies.length < viewCount,
  };
}

export const keptViewReadAtWords = fullDateTime;
