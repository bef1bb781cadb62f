import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';

type Rows = readonly CustomDataRow[];

/** The rows that are rendered as lines: those from `start` to `end`, and those that are in use. */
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

/** One row as a line, or several distant ones. */
export type RowPiece = { line: CustomDataRow } | { far: Rows; at: number };

/**
 * How many lines are added or removed together. Each change of the table needs a layout, so fewer changes are quicker.
 */
const BLOCK = 5;
/** How many rows are replaced by a single element if all of them are far from the view. */
const RUN = 100;

export function rowPiecesOf(rows: Rows, near: NearRows): RowPiece[] {
  const { start, end } = followed(rows, near);
  const used = [...near.used].map((usedId) => rows.findIndex(({ id }) => id === usedId));
  const isNear = (from: number, to: number) =>
    (from < end && to > start) || used.some((place) => place >= from && place < to);

  const pieces: RowPiece[] = [];
  const add = (from: number, size: number, cut: (from: number, to: number) => void) => {
    const to = Math.min(from + size, rows.length);
    if (isNear(from, to)) cut(from, to);
    else pieces.push({ far: rows.slice(from, to), at: from });
  };
  for (let run = 0; run < rows.length; run += RUN) {
    add(run, RUN, (_, runEnd) => {
      for (let block = run; block < runEnd; block += BLOCK) {
        add(block, BLOCK, (from, to) => {
          for (const line of rows.slice(from, to)) pieces.push({ line });
        });
      }
    });
  }
  return pieces;
}

/** Rows that were added or removed above have changed the positions of the lines. */
function followed(rows: Rows, { start, end, firstId }: NearRows): Pick<NearRows, 'start' | 'end'> {
  if (firstId === null || rows[start]?.id === firstId) return { start, end };
  const place = rows.findIndex(({ id }) => id === firstId);
  return place < 0 ? { start, end } : { start: place, end: place + end - start };
}
