import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';

type Rows = readonly CustomDataRow[];

/** The rows that stand as real lines: those from `start` up to `end`, and those that a person still uses. */
export interface NearRows {
  start: number;
  end: number;
  /** The id of the row at `start`, by which the lines are found again in a list that has changed. */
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

/** One row as a line, or several that are far away. */
export type RowPiece = { line: CustomDataRow } | { far: Rows; at: number };

/** Lines come and go in blocks, since each change of the table costs a layout. */
const BLOCK = 5;
/** A far run costs the page as much as one line, however many rows it stands for. */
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

/** Rows that came or went above the lines have moved them to other places. */
function followed(rows: Rows, { start, end, firstId }: NearRows): Pick<NearRows, 'start' | 'end'> {
  if (firstId === null || rows[start]?.id === firstId) return { start, end };
  const place = rows.findIndex(({ id }) => id === firstId);
  return place < 0 ? { start, end } : { start: place, end: place + end - start };
}
