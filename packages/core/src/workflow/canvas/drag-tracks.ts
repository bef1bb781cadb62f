import { isPlainRecord } from '../../value/is-plain-record';

/** The relative width of each column, rounded to three decimals. */
export type TrackShares<Id extends string = string> = Readonly<Record<Id, number>>;

/**
 * The widths after a divider was dragged by `byPx`. `dividerAt` is the index of the column before it. Only the two
 * columns beside the divider change. Returns the same object if they cannot change.
 */
export function dragTracks<Id extends string>(
  was: TrackShares<Id>,
  shown: readonly Id[],
  dividerAt: number,
  byPx: number,
  stripPx: number,
  narrowestPx: number,
): TrackShares<Id> {
  const [left, right] = dividerAt < 0 ? [] : shown.slice(dividerAt, dividerAt + 2);
  const total = shown.reduce((sum, id) => sum + was[id], 0);
  const canMeasure = Number.isFinite(stripPx) && stripPx > 0 && Number.isFinite(byPx) && total > 0;
  if (left === undefined || right === undefined || !canMeasure) return was;

  const pxPerShare = stripPx / total;
  const pair = was[left] + was[right];
  // Values such as 1.1 are not exact in binary, and must not be rounded up because of that.
  const low = Math.ceil((narrowestPx / pxPerShare) * 1000 - 1e-6) / 1000;
  const high = rounded(pair - low);
  if (low > high) return was;

  const share = Math.min(Math.max(rounded(was[left] + byPx / pxPerShare), low), high);
  return { ...was, [left]: share, [right]: rounded(pair - share) };
}

/** Reads the stored widths. Returns `first` if they are invalid. */
export function readTrackShares<Id extends string>(stored: unknown, first: TrackShares<Id>): TrackShares<Id> {
  const isShare = (share: unknown) => typeof share === 'number' && Number.isFinite(share) && share > 0;
  const canDraw = isPlainRecord(stored) && Object.keys(first).every((id) => isShare(stored[id]));
  return canDraw ? (stored as TrackShares<Id>) : first;
}

export const sameTrackShares = <Id extends string>(one: TrackShares<Id>, other: TrackShares<Id>): boolean =>
  Object.keys(one).every((id) => one[id as Id] === other[id as Id]);

const rounded = (share: number) => Math.round(share * 1000) / 1000;
