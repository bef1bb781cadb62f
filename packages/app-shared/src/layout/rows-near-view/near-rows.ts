export interface RowWithId {
  id: string;
}

type Rows = readonly RowWithId[];

/** The rows that are rendered: those from `start` to `end`, and those that are in use. */
export interface NearRows {
  start: number;
  end: number;
  /** The id of the row at `start`. With it, the same rows are found in a changed list. */
  firstId: string | null;
  used: ReadonlySet<string>;
}

export const NO_NEAR_ROWS: NearRows = { start: 0, end: 0, firstId: null, used: new Set() };

export const nearRowsOf = (
  rows: Rows,
  start: number,
  end: number,
  used: ReadonlySet<string> = NO_NEAR_ROWS.used,
): NearRows => ({ start, end, firstId: rows[start]?.id ?? null, used });

export const sameNearRows = (one: NearRows, other: NearRows): boolean =>
  one.start === other.start &&
  one.end === other.end &&
  one.firstId === other.firstId &&
  one.used.size === other.used.size &&
  [...one.used].every((id) => other.used.has(id));

/** One row to render, or several distant ones. */
export type RowPiece<Row> = { row: Row; at: number } | { far: readonly Row[]; at: number };

/**
 * The rows are cut into runs of the first size, those that are not far from the view into runs of the next size, and so on.
 * Each far run is a single element, and the fewer there are, the less the browser has to do for each change and scroll. Rows
 * near the view are added and removed in runs of the last size, because each change needs a layout.
 */
const RUNS = [2000, 100, 5] as const;

/** A row in use is rendered with those beside it, so that the next key press finds them. So are the `kept` rows. */
export function rowPiecesOf<Row extends RowWithId>(
  rows: readonly Row[],
  near: NearRows,
  kept: readonly (string | undefined)[] = [],
): RowPiece<Row>[] {
  const { start, end } = followed(rows, near);
  const used = [...near.used, ...kept]
    .map((usedId) => rows.findLastIndex(({ id }) => id === usedId))
    .filter((place) => place >= 0);
  const isNear = (from: number, to: number) =>
    (from < end && to > start) || used.some((place) => place >= from - 1 && place <= to);

  const pieces: RowPiece<Row>[] = [];
  function cut(start: number, end: number, [size, ...smaller]: readonly number[]): void {
    if (size === undefined) {
      for (let at = start; at < end; at++) pieces.push({ row: rows[at]!, at });
      return;
    }
    for (let from = start; from < end; from += size) {
      const to = Math.min(from + size, end);
      if (isNear(from, to)) cut(from, to, smaller);
      else pieces.push({ far: rows.slice(from, to), at: from });
    }
  }
  cut(0, rows.length, RUNS);
  return pieces;
}

/** Rows that were added or removed above have changed the positions of the others. */
function followed(rows: Rows, { start, end, firstId }: NearRows): Pick<NearRows, 'start' | 'end'> {
  if (firstId === null || rows[start]?.id === firstId) return { start, end };
  const place = rows.findIndex(({ id }) => id === firstId);
  return place < 0 ? { start, end } : { start: place, end: place + end - start };
}
