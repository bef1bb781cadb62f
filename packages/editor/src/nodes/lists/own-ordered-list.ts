import { InputRule, type Node } from '@tiptap/core';

/** A longer number is a year, as in 2026. 好年, or one of a telephone. */
export const NUMBER_SHORTHAND = /^(\d{1,3})\.\s$/;

/**
 * Tiptap takes any short word before a full stop for a number: a pasted "PS. 記得帶傘" lost its "PS". Pastes are read
 * as Markdown, which knows digits alone.
 */
export function ownOrderedList(list: Node): Node {
  return list.extend({
    addProseMirrorPlugins: () => [],
    addInputRules() {
      return (this.parent?.() ?? []).map((rule) => new InputRule({ ...rule, find: NUMBER_SHORTHAND }));
    },
  });
}
