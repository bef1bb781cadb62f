import { withLineFeeds } from '@velmora/core/text/line-breaks';
import { CsvError, parse } from 'csv-parse/sync';
import { stringify } from 'csv-stringify/sync';
import { refusal } from '../../../kit/refusal';

export const MOST_IMPORT_KB = 5120;
const MOST_ROWS = 10_000;
const MOST_COLUMNS = 500;
const MOST_HEADING = 50_000;

export interface CsvFile {
  columns: string[];
  rows: string[][];
  /** The lines with more cells than there are columns, by the line numbers that a text editor shows. */
  wrongLines: number[];
}

/** Makes a CSV file that begins with the mark by which spreadsheets recognise UTF-8. */
export const csvFile = (columns: string[], rows: string[][]): string =>
  stringify(
    [columns, ...rows].map((cells) => cells.map(withApostrophe)),
    {
      bom: true,
      record_delimiter: 'windows',
      // The library leaves these as they are, and another program would begin a new row or column there.
      quoted_match: /[\r\n;\t]/,
      // A row with one empty cell would be an empty line.
      quoted_empty: columns.length === 1,
    },
  );

/** Reads a file that a person chose, or refuses it. */
export function readCsvFile(bytes: Uint8Array): CsvFile {
  if (bytes.length > MOST_IMPORT_KB * 1024)
    throw refusal(422, `這個檔案太大了，最多只能匯入 ${MOST_IMPORT_KB / 1024} MB 的檔案。`);
  const text = utf8Text(bytes);
  if (text.trim() === '') throw refusal(422, '這個檔案是空的。');
  if (text.includes('\0')) throw refusal(422, NOT_CSV);

  const [header, ...records] = recordsIn(text);
  if (!header) throw refusal(422, NOT_CSV);
  // Spreadsheets often end with lines that contain only commas.
  const lines = records.slice(0, records.findLastIndex(({ cells }) => cells.some((cell) => cell !== '')) + 1);
  if (lines.length > MOST_ROWS) throw refusal(422, `一次最多匯入 ${MOST_ROWS} 筆資料，請把檔案分成幾個。`);
  const columns = header.cells.map((name) => withoutApostrophe(name).trim());
  if (columns.length > MOST_COLUMNS) throw refusal(422, `這個檔案的欄位太多了，最多 ${MOST_COLUMNS} 個。`);

  const fits = ({ cells }: CsvRecord) => cells.slice(columns.length).every((cell) => cell.trim() === '');
  return {
    columns,
    rows: lines.filter(fits).map(({ cells }) => columns.map((_, at) => withoutApostrophe(cells[at] ?? ''))),
    wrongLines: lines.filter((each) => !fits(each)).map(({ line }) => line),
  };
}

const NOT_CSV = '這個檔案不是 CSV 檔案。';

function utf8Text(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    throw refusal(422, '讀不了這個檔案。請在試算表裡把它另存成「CSV UTF-8」再匯入。');
  }
}

interface CsvRecord {
  cells: string[];
  line: number;
}

/**
 * In countries that write 1.5 as 1,5, spreadsheets separate cells with `;`. Some name the separator in the first line.
 */
const SAID_SEPARATOR = /^sep=(.)\r?\n/i;
const SEPARATORS = [',', ';', '\t'];

/** The separator that divides the heading into the most columns. */
function separatorOf(text: string): string {
  const heading = /^(?:"(?:[^"]|"")*"|[^"\r\n])*/
    .exec(text.slice(0, MOST_HEADING))![0]
    .replaceAll(/"(?:[^"]|"")*"/g, '');
  const columns = (separator: string) => heading.split(separator).length;
  return SEPARATORS.reduce((best, each) => (columns(each) > columns(best) ? each : best));
}

function recordsIn(file: string): CsvRecord[] {
  const [said = '', separator] = SAID_SEPARATOR.exec(file) ?? [];
  // Inside quotes, the library counts the two characters of a Windows line break as two lines.
  const text = file.slice(said.length).replaceAll(/\r\n?/g, '\n');
  try {
    const records = parse(text, {
      delimiter: separator ?? separatorOf(text),
      relax_column_count: true,
      // A quote in the middle of a cell is one of its characters.
      relax_quotes: true,
      skip_empty_lines: true,
      info: true,
      // The library's types do not know this form.
    }) as unknown as { record: string[]; info: { lines: number } }[];
    return records.map(({ record, info }) => ({
      cells: record.map(withLineFeeds),
      line: info.lines + (said ? 1 : 0),
    }));
  } catch (fault) {
    const line = fault instanceof CsvError ? `第 ${String(fault.lines)} 行` : '';
    throw refusal(422, `這個檔案讀到${line}都沒有找到結尾的雙引號，沒有東西可以匯入。`);
  }
}

/**
 * Spreadsheets run a cell that begins with one of these as a formula, also in their full-width forms. An apostrophe
 * before it prevents that: an export adds it, and an import removes it.
 */
const FORMULA_START = String.raw`[=+\-@\t\r＝＋－＠]`;
const NEEDS_APOSTROPHE = new RegExp(`^'*${FORMULA_START}`);
const HAS_APOSTROPHE = new RegExp(`^'+${FORMULA_START}`);
const PLAIN_NUMBER = /^-?\d+(?:\.\d+)?(?:e[+-]?\d+)?$/i;

const withApostrophe = (text: string): string =>
  NEEDS_APOSTROPHE.test(text) && !PLAIN_NUMBER.test(text) ? `'${text}` : text;
const withoutApostrophe = (text: string): string => (HAS_APOSTROPHE.test(text) ? text.slice(1) : text);

/** Joins the values of one cell with commas. A value that contains a comma is put in quotes. */
export const listCell = (texts: string[]): string =>
  texts.length === 0 ? '' : stringify([texts], { eof: false, quoted_match: /^\s|\s$/ });

export function textsInCell(cell: string): string[] {
  try {
    const [texts = []] = parse(cell, {
      relax_quotes: true,
      record_delimiter: '\0',
      trim: true,
    }) as string[][];
    return texts.filter((text) => text !== '');
  } catch {
    return [cell];
  }
}
