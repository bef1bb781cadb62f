import { memo, useDeferredValue } from 'react';

/** Returns the text of a row. `before` is the row above it, if that is far from the view too. */
export type WordsOf<Row> = (row: Row, before: Row | undefined) => string;

interface FarRowsProps<Row> {
  rows: readonly Row[];
  heightOf: (row: Row) => number;
  wordsOf: WordsOf<Row>;
  /** Only set in a table. */
  columnCount: number | undefined;
  isListItem: boolean;
}

/** The text of so many rows has lines of equal height. With more of them, a line would be far from the place of its row. */
const PART = 100;

/**
 * Reserves the space of rows that are far from the view. It contains their text, which the browser neither lays out nor
 * paints, so that the Find Bar can find them and scroll near their position.
 */
function FarRowsOf<Row>({ rows, heightOf, wordsOf, columnCount, isListItem }: FarRowsProps<Row>) {
  // The texts of 60,000 messages would delay the first paint, so they are added after it, a few at a time.
  const hasWords = useDeferredValue(true, false);
  const parts = [];
  let height = 0;
  for (let from = 0; from < rows.length; from += PART) {
    const part = rows.slice(from, from + PART);
    const partHeight = part.reduce((sum, row) => sum + heightOf(row), 0);
    height += partHeight;
    parts.push(
      <div key={from} style={{ height: partHeight, lineHeight: `${partHeight / part.length}px` }}>
        {hasWords && part.map((row, at) => wordsOf(row, rows[from + at - 1])).join('\n')}
      </div>,
    );
  }
  const words = (
    <div
      style={{ height, contentVisibility: 'auto' }}
      className="overflow-clip whitespace-pre text-transparent"
    >
      {parts}
    </div>
  );
  // The browser must not anchor the scroll position to an element whose height changes while the list scrolls.
  const props = { 'data-far': rows.length, style: { overflowAnchor: 'none' } } as const;
  if (columnCount !== undefined) {
    return (
      <tr {...props}>
        <td colSpan={columnCount} className="p-0">
          {words}
        </td>
      </tr>
    );
  }
  return isListItem ? <li {...props}>{words}</li> : <div {...props}>{words}</div>;
}

// `memo` loses the type parameter.
export const FarRows = memo(
  FarRowsOf,
  (one, other) =>
    one.wordsOf === other.wordsOf &&
    one.columnCount === other.columnCount &&
    one.rows.length === other.rows.length &&
    one.rows.every((row, place) => row === other.rows[place]),
) as typeof FarRowsOf;
