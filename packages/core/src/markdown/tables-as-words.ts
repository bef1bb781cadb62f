import { withLineFeeds } from '../text/line-breaks';
import { isTableSeparator } from './join-table-cell-line-breaks';

/**
 * Replaces the rows of Markdown tables by the text of their cells, and unusual line breaks by line feeds, for places that
 * show a message without formatting.
 */
export function tablesAsWords(message: string): string {
  const text = withLineFeeds(message);
  if (!text.includes('|')) return text;
  const written: string[] = [];
  let isInTable = false;
  for (const line of text.split('\n')) {
    const head = written.at(-1);
    if (!isInTable && head?.includes('|') && isTableSeparator(line)) {
      isInTable = true;
      written[written.length - 1] = cellsAsWords(head);
    } else if (SEPARATOR.test(line)) {
      // An excerpt may begin at this row, or hold the whole table in one line.
      isInTable = true;
      const words = cellsAsWords(line.replace(SEPARATOR, '|'));
      if (words !== '') written.push(words);
    } else {
      isInTable &&= line.includes('|');
      written.push(isInTable ? cellsAsWords(line) : line);
    }
  }
  return written.join('\n');
}

const SEPARATOR = /\|(?:\s*:?-{3,}:?\s*\|)+/;

const cellsAsWords = (row: string) =>
  row
    .split(/(?<!\\)\||<br\s*\/?>/i)
    .map((cell) => cell.trim())
    .filter((cell) => cell !== '')
    .join(' ');
