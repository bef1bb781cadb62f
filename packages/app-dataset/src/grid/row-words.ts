import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { drawnText } from '@velmora/core/custom-table/field-input/long-text';
import { valueWords } from '@velmora/core/custom-table/field-input/value-words';
import type { GridColumn } from '@velmora/core/dataset/columns/grid-column';

export type RowWords = (row: CustomDataRow) => string;

/** Returns the text in these cells of a row as one line. */
export const rowWordsOf = (columns: readonly GridColumn[], row: CustomDataRow): string =>
  columns
    .flatMap(({ kind, field }) => {
      if (kind === 'title') return drawnText(row.title ?? '');
      return field ? drawnText(valueWords(field, row.field_values[field.id])) : [];
    })
    .filter((words) => words !== '')
    .join('\t')
    // Not `\s*\n\s*`, whose time grows with the square of the number of spaces.
    .replace(/\s+/g, (space) => (space.includes('\n') ? ' ' : space));

/** Returns a function that returns the text in all cells of a row as one line. The result is cached for each row. */
export function rowWordsReader(columns: readonly GridColumn[]): RowWords {
  const known = new WeakMap<CustomDataRow, string>();
  return (row) => {
    const words = known.get(row) ?? rowWordsOf(columns, row);
    known.set(row, words);
    return words;
  };
}
