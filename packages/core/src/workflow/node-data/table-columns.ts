import { cutText } from '../../text/cut-text';
import { drawnText } from '../../custom-table/field-input/long-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import { ownValue } from '../../value/own-value';
import { cellText } from '../node-form/cell-text';
import { jsonStart, MOST_LINES } from './json-lines';

export interface DataColumn {
  key: string;
  /** Whether all values are numbers, which are aligned to the right. */
  isNumeric: boolean;
}

export const MOST_COLUMNS = 100;

/** A column for each key that occurs in any item. The table may show only some of them. */
export function columnsOf(items: readonly unknown[]): DataColumn[] {
  const numeric = new Map<string, boolean>();
  for (const item of items.filter(isPlainRecord)) {
    for (const key of Object.keys(item).slice(0, MOST_COLUMNS + 1)) {
      const isNumber = typeof item[key] === 'number' || (item[key] ?? null) === null;
      numeric.set(key, (numeric.get(key) ?? true) && isNumber);
    }
    if (numeric.size > MOST_COLUMNS) break;
  }
  return [...numeric].map(([key, isNumeric]) => ({ key, isNumeric }));
}

export interface DataCell {
  text: string;
  /** Whether the value is too long for the cell, which then shows all of it only after a click. */
  isTooLong: boolean;
}

const MOST_CELL_LINES = 50;

/** The value of an item in a column. It is shortened unless the cell was opened. */
export function dataCell(item: unknown, key: string, isOpen: boolean): DataCell {
  const value = isPlainRecord(item) ? ownValue(item, key) : undefined;
  const textIn = (lines: number) => (isRecord(value) ? jsonStart(value, lines) : cellText(value));
  const start = textIn(MOST_CELL_LINES);
  const short = cutText(start, endOfCell(start), '…');
  if (short === start) return { text: start, isTooLong: false };
  return { text: isOpen ? drawnText(textIn(MOST_LINES)) : short, isTooLong: true };
}

/** The number of Latin letters that fit into a cell. A Chinese character counts as two. */
const WIDEST_CELL = 44;
const LINE_BREAK_WIDTH = 15;

/** The length of the text that fits into one line, or into two if it has a line break. */
function endOfCell(text: string): number {
  let room = WIDEST_CELL;
  for (let at = 0; at < text.length; at += 1) {
    const isWide = text.charCodeAt(at) >= 0x2e80;
    room -= text[at] === '\n' ? LINE_BREAK_WIDTH : isWide ? 2 : 1;
    if (room < 0) return at;
  }
  return text.length;
}
