import type { Editor } from '@tiptap/core';
import type { MarkType, Node } from '@tiptap/pm/model';
import { Plugin, type Transaction } from '@tiptap/pm/state';
import { bareAddressesIn, endsAddress, hrefOf } from '@velmora/core/markdown/bare-address';
import { compositionEnd } from '../content-editor/media/composition-end';

/**
 * Links the address in 網址：https://example.com when it is followed by a space, Chinese text or a new line. Tiptap only
 * recognises words between spaces, so it never links an address next to Chinese text.
 */
export function linkTypedAddress(link: MarkType, editor: Editor): Plugin {
  // Where the current composition begins. A mark next to it would interrupt the input method.
  let wordStart: number | null = null;

  return new Plugin({
    appendTransaction(transactions, { doc: before, selection }, { doc, tr }) {
      const isTyped = transactions.every((each) => each.getMeta('addToHistory') !== false);
      if (!isTyped || wordStart !== null || !selection.empty || doc.content.size <= before.content.size)
        return null;
      const { from } = selection;
      return wordsTo(before, from) === wordsTo(doc, from) ? withLinkTo(tr, from, link) : null;
    },
    props: {
      handleDOMEvents: {
        compositionstart({ state }) {
          wordStart = state.selection.from;
        },
        compositionend() {
          const end = wordStart;
          void compositionEnd(editor).then(() => {
            wordStart = null;
            if (end === null || editor.isDestroyed || end > editor.state.doc.content.size) return;
            const linked = withLinkTo(editor.state.tr, end, link);
            if (linked) editor.view.dispatch(linked);
          });
        },
      },
    },
  });
}

/** Returns the text of the line up to a position. */
const wordsTo = (doc: Node, position: number): string => {
  const { parent, parentOffset } = doc.resolve(position);
  return parent.type.spec.code ? '' : parent.textBetween(0, parentOffset, null, '\uFFFC');
};

/** Links the address that ends at a position, unless it continues after it. */
function withLinkTo(tr: Transaction, end: number, link: MarkType): Transaction | null {
  const words = wordsTo(tr.doc, end);
  const { address, index } = bareAddressesIn(words).at(-1) ?? { address: '', index: 0 };
  if (address === '' || index + address.length !== words.length) return null;

  const { parent, parentOffset } = tr.doc.resolve(end);
  const next = parent.textBetween(parentOffset, parent.content.size, null, '\uFFFC');
  const start = end - address.length;
  if ((next && !endsAddress(address, next)) || hasLinkOrCode(tr.doc, start, end, link)) return null;
  return tr.addMark(start, end, link.create({ href: hrefOf(address) }));
}

function hasLinkOrCode(doc: Node, start: number, end: number, link: MarkType): boolean {
  const { code } = link.schema.marks;
  return doc.rangeHasMark(start, end, link) || (code !== undefined && doc.rangeHasMark(start, end, code));
}
