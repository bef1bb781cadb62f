import { InputRule, type Node } from '@tiptap/core';
import { isInTable } from '@tiptap/pm/tables';

/** Disables a node's input rules in tables. A cell cannot contain the block, so the table would be split. */
export function withoutInputRulesInTables<Options, Storage>(
  node: Node<Options, Storage>,
): Node<Options, Storage> {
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
