import { markInputRule, type Mark } from '@tiptap/core';
import { CJK_PUNCTUATION_RANGES } from '@velmora/core/markdown/cjk-punctuation';

const BEHIND_CHINESE = new RegExp(
  `(?<=[\\p{scx=Han}\\p{scx=Hira}\\p{scx=Kana}\\p{scx=Hang}${CJK_PUNCTUATION_RANGES}])` +
    '(\\*\\*(?!\\s)([^*]+)(?<!\\s)\\*\\*)$',
  'u',
);

/**
 * Adds a rule for bold text that is typed after Chinese. Tiptap requires a space before the `**`, but Chinese has no
 * spaces: 他說**重點** would keep its stars.
 */
export function ownBold(bold: Mark): Mark {
  return bold.extend({
    addInputRules() {
      return [...(this.parent?.() ?? []), markInputRule({ find: BEHIND_CHINESE, type: this.type })];
    },
  });
}
