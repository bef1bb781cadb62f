const CELL_TAG = /<\s*t[dh][\s>]/i;

/** What a cell cannot hold. The first kind has no words, the second becomes lines. */
const WORDLESS_BLOCKS = 'img, a[data-editor-file], a[data-editor-bookmark]';
const LINE_BLOCKS =
  'h1, h2, h3, h4, h5, h6, ul, ol, li, blockquote, pre, hr, table, thead, tbody, tfoot, tr, td, th';

/** A span is filled up with real cells, so a huge one would freeze every window that opens the body. */
const WIDEST_SPAN = 100;

/**
 * A cell holds only paragraphs, and ProseMirror would cut a pasted table apart at any other block. So lists,
 * headings and inner tables become the cell's lines, and pictures follow the table.
 */
export function fitTableCells(html: string): string {
  if (!CELL_TAG.test(html)) return html;
  // A document that is parsed this way runs no script and loads nothing.
  const doc = new DOMParser().parseFromString(html, 'text/html');
  const tables = [...doc.querySelectorAll('table:not(table table)')];
  // Rows without a table around them are dropped by this parser, and are ProseMirror's to read.
  if (tables.length === 0) return html;

  for (const table of tables) {
    table.after(...table.querySelectorAll(WORDLESS_BLOCKS));
    for (const block of table.querySelectorAll(`:scope :is(td, th) :is(${LINE_BLOCKS})`)) {
      const line = doc.createElement('div');
      line.append(...block.childNodes);
      block.replaceWith(line);
    }
    for (const cell of table.querySelectorAll<HTMLTableCellElement>('[colspan]'))
      cell.colSpan = Math.min(cell.colSpan, WIDEST_SPAN);
  }
  return doc.documentElement.innerHTML;
}
