import { fenceAfter } from './markdown-sections';

/** A quote, a table that was typed as one, or code by its indentation. */
const NO_ROW = /^(?: {4}| {0,3}[>|])/;
/** The tab after the number or the dot of a list, as Word copies it. */
const LIST_ITEM = /^ {0,3}(?:[-*+•·]|\d+[.)、])\t[^\t]*$/;

/**
 * A cell that may have several lines. Spreadsheets write quotation marks around it. With only a line break in between, they
 * are two cells that each repeat the one above.
 */
const QUOTED_CELL = /(?<![^\t\n])"(?!\n")(?:[^"\t]|""){1,2000}"(?![^\t\n])/g;
/** Stands for a line break in a cell. In a message, a vertical tab is already a line break. */
const BREAK = '\v';

/**
 * Cells that were copied from a spreadsheet are separated by tabs. Two or more neighbouring lines with equally many of them
 * become a table, because a tab cannot keep the columns of longer texts apart.
 */
export function tabTablesAsMarkdown(text: string): string {
  if (!text.includes('\t')) return text;
  const result: string[] = [];
  let rows: string[] = [];
  let openFence: string | null = null;

  const tabsIn = (line: string) => line.split('\t').length - 1;
  const endTable = () => {
    // A first cell may be empty, as in a corner or below a merged cell. If all are, the lines are indented.
    const isTable = rows.length > 1 && rows.some((row) => !row.startsWith('\t'));
    result.push(...(isTable ? tableOf(rows) : rows));
    rows = [];
  };
  const lines = text.replace(QUOTED_CELL, (cell) => cell.replaceAll('\n', BREAK)).split('\n');
  for (const line of lines) {
    const isInCode = openFence !== null;
    openFence = fenceAfter(line, openFence);
    const tabs = isInCode || NO_ROW.test(line) || LIST_ITEM.test(line) ? 0 : tabsIn(line);
    if (rows.length > 0 && tabsIn(rows[0]!) !== tabs) endTable();
    if (tabs > 0) rows.push(line);
    else result.push(line);
  }
  endTable();
  return result.join('\n').replaceAll(BREAK, '\n');
}

function tableOf(rows: readonly string[]): string[] {
  const [head = '', ...others] = rows.map(
    (row) =>
      `| ${row
        .replaceAll('|', String.raw`\|`)
        .split('\t')
        .map(withLineBreaks)
        .join(' | ')} |`,
  );
  const columns = rows[0]!.split('\t').length;
  return ['', head, `|${' --- |'.repeat(columns)}`, ...others, ''];
}

const withLineBreaks = (cell: string) =>
  cell.includes(BREAK) ? cell.slice(1, -1).replaceAll('""', '"').replaceAll(BREAK, '<br>') : cell;
