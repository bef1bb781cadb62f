import type { MarkedExtension } from 'marked';
import { isTableSeparator } from './join-table-cell-line-breaks';

/** The number of paragraphs, list items, headings and so on. Each becomes an element that the browser must lay out. */
const MOST_BLOCKS = 20_000;
/** The number of cells in all tables of a text. Even a short row becomes as many cells as the table has columns. */
const MOST_CELLS = 20_000;
/**
 * The number of characters that the parser may search for the ends of code blocks, emphasis, addresses and nested
 * lists.
 */
const MOST_SEARCHED = 8_000_000;

const NESTING_MARKER = /^ {0,3}(?:[-*+>]|\d+[.)])/;
const ITEM = String.raw`(?:[-*+]|\d{1,9}[.)])[ \t]`;
const LIST_START = /^ {0,3}(?:([-*+])|\d{1,9}[.)])[ \t\n]/;
const NEXT_ITEM = new RegExp(String.raw`\n[ \t]*${ITEM}`);
/**
 * Finds the text behind a blank line, code block, heading or item with another marker that ends a list. Below a number,
 * an item only belongs to it from the third space on.
 */
const listEndFor = (marker = String.raw` {0,2}(?!\d)`) =>
  new RegExp(String.raw`\n(?:[ \t]*\n(?=\S)(?!${ITEM})|${marker}${ITEM}|\`{3}|~{3}|#)`);
const ADDRESS_CHARACTERS = /^[\w.!#$%&'*+/=?`{|}~-]*/;

export interface MarkdownBudget {
  rule: MarkedExtension;
  /** Starts the count for another text. */
  begin(text: string): void;
}

/**
 * A text of a few kilobytes can keep the parser busy for seconds, or become hundreds of thousands of elements. This
 * throws for such a text, so that it can be shown without formatting. `times` raises the limits for a text that a
 * person is waiting for, such as an import.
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
        // The parser calls this first for every block.
        code(source) {
          blocks += 1;
          if (blocks > times * MOST_BLOCKS) throw new Error('The text has too many blocks.');
          // The content of a list item is parsed again at every level.
          return !this.lexer.state.top && search(source.length);
        },
        table(source) {
          cells += cellsOf(source);
          if (cells > times * MOST_CELLS) throw new Error('The tables have too many cells.');
          return false;
        },
        fences: (source) => /^ {0,3}~/.test(source) && search(source.length),
        list(source) {
          const start = LIST_START.exec(source);
          if (!start) return false;
          const list = source.slice(0, listEndFor(start[1] && `(?![${start[1]}])`).exec(source)?.index);
          // A rule of our own may end the list earlier, and then the next one is read as far as this again.
          search(list.length / 2);
          // For each line below an item that is not indented, the parser copies the whole item.
          for (const item of list.split(NEXT_ITEM))
            search(((item.split(/\n(?=\S)/).length - 1) * item.length) / 10);
          return false;
        },
        blockquote: (source) => NESTING_MARKER.test(source) && search(lineEnd(source, 0)),
        // The parser calls this first for every piece of a paragraph, and then looks in all that follows for the next
        // formula, address or mention.
        escape: (source) => search(source.length / 100),
        emStrong: (source, _masked, before = '') =>
          (source.startsWith('*') || (source.startsWith('_') && !/[\p{L}\p{N}]/u.test(before))) &&
          search(source.length),
        del: (source) => source.startsWith('~~') && search(source.length),
        url: (source) => search(ADDRESS_CHARACTERS.exec(source)![0].length),
      },
      hooks: {
        // The content of emphasis is masked and searched again at every level.
        emStrongMask(masked) {
          search(masked.length * 10);
          return masked;
        },
      },
    },
    begin(text) {
      blocks = 0;
      cells = 0;
      searched = 0;
      // At each space, the parser searches all that follow for the end of the line.
      for (const [spaces] of text.matchAll(/ {100,}/g)) search(spaces.length ** 2 / 100);
      // At each of these, it searches the rest of the paragraph for the end of code.
      for (const paragraph of text.split('\n\n'))
        for (const { index } of paragraph.matchAll(/\\`/g)) search((paragraph.length - index) / 20);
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
