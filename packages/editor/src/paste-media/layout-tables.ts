import { gapsIn, MOST_GAPS } from '../nodes/table-gaps';

const DATA_SIGNS = ':scope > caption, :scope > thead, :scope > tbody > tr > th';
const PART_OF_A_LAYOUT = 'table table, [role=presentation], [role=none]';

/**
 * Mails arrange their parts with tables in tables. Those tables are replaced with the content of their cells, so that
 * only tables of data are left. So is a table that the editor would fill with thousands of empty cells.
 */
export function unwrapLayoutTables(doc: Document): void {
  const tables = [...doc.querySelectorAll('table')].filter(
    (table) => isForLayout(table) || isFullOfGaps(table),
  );
  for (const table of tables) {
    const parts = filledCells([...table.rows]).map((cell) => {
      const part = doc.createElement('div');
      part.append(...cell.childNodes);
      return part;
    });
    table.replaceWith(...parts);
  }
}

function isForLayout(table: HTMLTableElement): boolean {
  if (table.querySelector(DATA_SIGNS) || Number(table.getAttribute('border')) > 0) return false;
  if (table.querySelector('table')) return true;
  return table.matches(PART_OF_A_LAYOUT) && [...table.rows].every((row) => filledCells([row]).length <= 1);
}

/** Each cell counts as one column wide, because `fittedHtml` makes wide cells narrow if that removes the gaps. */
const isFullOfGaps = ({ rows }: HTMLTableElement) =>
  gapsIn(Array.from(rows, ({ cells }) => Array.from(cells, ({ rowSpan }) => ({ rowSpan, colSpan: 1 })))) >
  MOST_GAPS;

const filledCells = (rows: readonly HTMLTableRowElement[]) =>
  rows.flatMap(({ cells }) =>
    [...cells].filter((cell) => cell.textContent.trim() || cell.querySelector('img, hr')),
  );
