import { InputRule, type Node } from '@tiptap/core';
import type { EditorState } from '@tiptap/pm/state';
import { isInTable } from '@tiptap/pm/tables';
import { holdsPageLink } from '../page-links/page-link-walks';

/** Disables a node's input rules in tables. A cell cannot contain the block, so the table would be split. */
export const withoutInputRulesInTables = <Options, Storage>(node: Node<Options, Storage>) =>
  limitInputRules(node, (state) => !isInTable(state));

/** Disables a node's input rules in lines with a link to a page. The block cannot contain it, so it would be lost. */
export const withoutInputRulesBesidePageLinks = <Options, Storage>(node: Node<Options, Storage>) =>
  limitInputRules(node, ({ doc, selection: { from, to } }) => !holdsPageLink(doc, from, to));

function limitInputRules<Options, Storage>(
  node: Node<Options, Storage>,
  isAllowed: (state: EditorState) => boolean,
): Node<Options, Storage> {
  return node.extend({
    addInputRules() {
      return (this.parent?.() ?? []).map(
        (rule) =>
          new InputRule({
            ...rule,
            handler: (typed) => (isAllowed(typed.state) ? rule.handler(typed) : null),
          }),
      );
    },
  });
}
