import type { MarkedExtension } from 'marked';
import { isTableSeparator } from './join-table-cell-line-breaks';

/** Paragraphs, list items, headings and so on. Each is an element that the browser lays out. */
const MOST_BLOCKS = 20_000;
/** The cells of all tables of one text. A row of a single letter counts as many as the table has columns. */
const MOST_CELLS = 20_000;
/** How many characters the parser may look through for the ends of fences, emphasis, addresses and nested lists. */
const MOST_SEARCHED = 8_000_000;

const NESTING_MARKER = /^ {0,3}(?:[-*+>]|\d+[.)])/;
const ADDRESS_CHARACTERS = /^[\w.!#$%&'*+/=?`{|}~-]*/;

export interface MarkdownBudget {
  rule: MarkedExtension;
  /** Begins another text. */
  begin(): void;
}

/**
 * A few kilobytes can cost the parser seconds, or make hundreds of thousands of elements. Such a text throws, so
 * that it can be shown as typed. A text that somebody waits for, such as an import, may cost so many `times` more.
 */
export function createMarkdownBudget(times = 1): MarkdownBudget {
  let blocks = 0;
  let cells = 0;
  let searched = 0;

  function search(length: number): false {
    searched += length;
    if (searched > times * MOST_SEARCHED) throw new Error('The text takes too long to parse.');
    return false;
  }

  return {
    rule: {
      tokenizer: {
        // The parser tries this one first for every block.
        code(source) {
          blocks += 1;
          if (blocks > times * MOST_BLOCKS) throw new Error('The text has too many blocks.');
          // The inside of a list item is parsed once more at every depth.
          return !this.lexer.state.top && search(source.length);
        },
        table(source) {
          cells += cellsOf(source);
          if (cells > times * MOST_CELLS) throw new Error('The tables have too many cells.');
          return false;
        },
        fences: (source) => /^ {0,3}~/.test(source) && search(source.length),
        blockquote: (source) => NESTING_MARKER.test(source) && search(lineEnd(source, 0)),
        emStrong: (source, _masked, before = '') =>
          (source.startsWith('*') || (source.startsWith('_') && !/[\p{L}\p{N}]/u.test(before))) &&
          search(source.length),
        url: (source) => search(ADDRESS_CHARACTERS.exec(source)![0].length),
      },
      hooks: {
        // The inside of emphasis is masked and looked through once more, at every depth.
        emStrongMask(masked) {
          search(masked.length * 10);
          return masked;
        },
      },
    },
    begin() {
      blocks = 0;
      cells = 0;
      searched = 0;
    },
  };
}

function cellsOf(source: string): number {
  const headEnd = lineEnd(source, 0);
  const bodyStart = lineEnd(source, headEnd + 1);
  if (!isTableSeparator(source.slice(headEnd + 1, bodyStart))) return 0;
  const columns = source.slice(0, headEnd).split('|').length;
  const [body = ''] = source.slice(bodyStart).split(/\n[ \t]*\n/, 1);
  return columns * body.split('\n').length;
}

function lineEnd(text: string, from: number): number {
  const end = text.indexOf('\n', from);
  return end < 0 ? text.length : end;
}
