import { InputRule, type Node } from '@tiptap/core';

/**
 * The typed text that begins a numbered list. A longer number is a year, as in 2026. 好年, or a part of a telephone
 * number.
 */
export const NUMBER_SHORTHAND = /^(\d{1,3})\.\s$/;

/**
 * Tiptap treats any short word before a full stop as a number, so a pasted "PS. 記得帶傘" would lose its "PS". Pasted
 * text is already read as Markdown, which only accepts digits, so Tiptap's rule for pastes is removed.
 */
export function ownOrderedList(list: Node): Node {
  return list.extend({
    addProseMirrorPlugins: () => [],
    addInputRules() {
      return (this.parent?.() ?? []).map((rule) => new InputRule({ ...rule, find: NUMBER_SHORTHAND }));
    },
  });
}
