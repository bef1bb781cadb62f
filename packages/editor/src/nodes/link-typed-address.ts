import type { MarkType, Node } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { CJK_PUNCTUATION_RANGES } from '@velmora/core/markdown/cjk-emphasis-rule';

const SIGN = `[^\\s<${CJK_PUNCTUATION_RANGES}]`;
const ADDRESS = new RegExp(
  `[^\\s -~]((?:https?://|www\\.)[\\p{L}\\p{N}-]+\\.${SIGN}*[\\p{L}\\p{N}/=&#%-])$`,
  'iu',
);
const WORD_END = new RegExp(`^[\\s${CJK_PUNCTUATION_RANGES}]`);

/** The words of the line up to a position. */
const wordsTo = (doc: Node, position: number): string => {
  const { parent, parentOffset } = doc.resolve(position);
  return parent.type.spec.code ? '' : parent.textBetween(0, parentOffset, null, '\uFFFC');
};

/**
 * Links the address in 網址：https://example.com once a blank, a full-width mark or a new line ends it. Tiptap only
 * knows words between blanks, and so links none that follows Chinese.
 */
export function linkTypedAddress(link: MarkType): Plugin {
  let view: EditorView | null = null;
  return new Plugin({
    view(opened) {
      view = opened;
      return {};
    },
    appendTransaction(transactions, { doc: before, selection }, { doc, tr }) {
      const isTyped = transactions.every((each) => each.getMeta('addToHistory') !== false);
      // A mark beside a word that is being composed would take the word from the input method.
      if (!isTyped || view?.composing || !selection.empty || doc.content.size <= before.content.size)
        return null;
      const end = selection.from;
      const words = wordsTo(before, end);
      const address = ADDRESS.exec(words)?.[1];
      if (!address || wordsTo(doc, end) !== words) return null;

      const { parent, parentOffset } = doc.resolve(end);
      const next = parent.textBetween(parentOffset, parent.content.size, null, '\uFFFC');
      const start = end - address.length;
      if ((next && !WORD_END.test(next)) || hasOwnLook(doc, start, end, link)) return null;
      const href = address.replace(/^www\./i, 'http://$&');
      return tr.addMark(start, end, link.create({ href }));
    },
  });
}

function hasOwnLook(doc: Node, start: number, end: number, link: MarkType): boolean {
  const { code } = link.schema.marks;
  return doc.rangeHasMark(start, end, link) || (code !== undefined && doc.rangeHasMark(start, end, code));
}
