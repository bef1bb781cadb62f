import type { Node } from '@tiptap/core';
import type { Attrs, NodeType } from '@tiptap/pm/model';

/** A cell can span at most this many columns and rows, as in every browser. */
const WIDEST_CELL = 1000;
const HIGHEST_CELL = 65_534;

/**
 * A table cell with lines of text, whose numbers are put right before the editor sees them. If one person merges cells while
 * another drags a column, the merged cell has gaps in its widths, and other clients may write any number, or a text. The
 * editor throws for such a width. It then misses the changes of others and deletes their words with its next letter, or it
 * deletes the whole cell. For a span of a hundred million, or for nine with the text "1", it would make room for as many
 * columns and freeze every window that opens the body.
 */
export const boundedCell = (cell: Node): Node =>
  cell.extend({
    content: 'paragraph+',
    addAttributes() {
      const attributes = this.parent?.() ?? {};
      const { colwidth } = attributes;
      const parseHTML = (element: HTMLTableCellElement) =>
        element.hasAttribute('colwidth') ? colwidth?.parseHTML?.(element) : columnWidthOf(element);
      return { ...attributes, colwidth: { ...colwidth, parseHTML } };
    },
    onBeforeCreate() {
      const type = this.editor.schema.nodes[this.name] as NodeType & {
        computeAttrs(attrs: Attrs | null): Attrs;
      };
      const { computeAttrs } = type;
      type.computeAttrs = (attrs) =>
        computeAttrs.call(type, {
          ...attrs,
          colspan: spanOf(attrs?.colspan, WIDEST_CELL),
          rowspan: spanOf(attrs?.rowspan, HIGHEST_CELL),
          colwidth: widthsOf(attrs?.colwidth),
        });
    },
  });

/** The library would search the whole table for its columns, once for each cell. */
function columnWidthOf(cell: HTMLTableCellElement): number[] | null {
  const columns = Array.from(cell.closest('table')?.children ?? [])
    .filter(({ localName }) => localName === 'colgroup')
    .flatMap(({ children }) => [...children]);
  const width = parseInt(columns[cell.cellIndex]?.getAttribute('width') ?? '', 10);
  return width > 0 ? [width] : null;
}

const spanOf = (value: unknown, most: number) => Math.min(Math.max(Math.trunc(Number(value)) || 1, 1), most);

/**
 * A width of 0 means that the column has none of its own. Returns the same list if it is right: the Yjs binding would write
 * another one with each letter in the cell, over the width that somebody else is dragging.
 */
function widthsOf(value: unknown): unknown {
  if (value === null || value === undefined) return null;
  const given: unknown[] = Array.isArray(value) ? value : [value];
  // `Array.from` also fills the gaps of an array, which `map` would skip.
  const widths = Array.from(given, Number).map((width) => (width > 0 && width < Infinity ? width : 0));
  return given === value && widths.every((width, at) => width === given[at]) ? value : widths;
}
