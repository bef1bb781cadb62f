import { InputRule, type Node } from '@tiptap/core';
import { isInTable } from '@tiptap/pm/tables';

/** A node whose typed signs stay text in a table. A cell cannot hold the block, and the table would be cut in two. */
export function outsideTables<Options, Storage>(node: Node<Options, Storage>): Node<Options, Storage> {
  return node.extend({
    addInputRules() {
      return (this.parent?.() ?? []).map(
        (rule) =>
          new InputRule({
            ...rule,
            handler: (typed) => (isInTable(typed.state) ? null : rule.handler(typed)),
          }),
      );
    },
  });
}
