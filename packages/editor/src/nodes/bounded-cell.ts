import type { Node } from '@tiptap/core';
import type { Attrs, NodeType } from '@tiptap/pm/model';

/** In columns, as in every browser. */
const WIDEST_CELL = 1000;

/**
 * A table cell with lines of text. The editor makes room for each column of a table, so a cell over a hundred million of
 * them, in a body from outside, would freeze every window that opens it.
 */
export const boundedCell = (cell: Node): Node =>
  cell.extend({
    content: 'paragraph+',
    onBeforeCreate() {
      const type = this.editor.schema.nodes[this.name] as NodeType & {
        computeAttrs(attrs: Attrs | null): Attrs;
      };
      const { computeAttrs } = type;
      type.computeAttrs = (given) => {
        const attrs = computeAttrs.call(type, given);
        return attrs.colspan > WIDEST_CELL ? { ...attrs, colspan: WIDEST_CELL } : attrs;
      };
    },
  });
