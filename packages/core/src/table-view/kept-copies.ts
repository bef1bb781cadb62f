import { fullDateTime } from '../time/relative-time';

/** What a page reads of the copy that the device keeps of one view. */
interface KeptCopy {
  readAt: string;
  complete: boolean;
  /** Null where the site counted no rows. */
  rowCount: number | null;
  keptRowCount: number;
}

/** What a page says of the copies that it shows while it is offline. */
export interface KeptCopiesShown {
  /** When the oldest copy was read. */
  readAt: string | null;
  /** Some view has more rows than the device keeps. */
  firstBatchOnly: boolean;
  /** Some view on screen has no copy. */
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
