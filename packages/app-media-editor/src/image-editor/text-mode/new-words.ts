import { Mark, type Node } from '@tiptap/pm/model';
import { type EditorState, Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/** The looks that new words take: those of the first picked ones, or else of the ones nearest to the caret. */
export function looksOfNewWords({ doc, selection, storedMarks }: EditorState): readonly Mark[] {
  if (storedMarks) return storedMarks;
  const { from, to, $from } = selection;
  const words =
    wordsBetween(doc, from, to)[0] ??
    [$from.nodeBefore, $from.nodeAfter].find((node) => node?.isText) ??
    wordsBetween(doc, 0, from).at(-1) ??
    wordsBetween(doc, to, doc.content.size)[0];
  return words?.marks ?? Mark.none;
}

/** Keeps the looks of new words right, whether they come from keys, an input method, dictation or a list of emoji. */
export function keepLooksOfNewWords(): Plugin {
  return new Plugin({
    appendTransaction(transactions, before, after) {
      const { selection, storedMarks, tr } = after;
      if (!selection.empty || storedMarks) return null;
      // Whoever deletes all words of a line to write others does not want to set their size and colour anew. Nor does
      // whoever chose them for the next words, and then pressed where the caret stood, to go on typing.
      const isAsBefore = transactions.some(({ docChanged }) => docChanged)
        ? selection.$from.parent.content.size === 0
        : selection.eq(before.selection);
      const looks = looksOfNewWords(isAsBefore ? before : after);
      // Where no word stands before the caret in its line, the library would give new ones no looks.
      return Mark.sameSet(looks, selection.$from.marks()) ? null : tr.setStoredMarks(looks);
    },
    props: {
      handleDOMEvents: {
        compositionstart: removePickedWords,
        beforeinput: (view, { inputType }) => inputType === 'insertText' && removePickedWords(view),
      },
    },
  });
}

/**
 * Makes room for the words that are about to come. The browser would do so too, but it mixes up the looks of words that
 * reach over several lines or looks, and then also changes those of their neighbours.
 */
function removePickedWords(view: EditorView): false {
  const { selection, tr } = view.state;
  // The browser may be ahead of the library, which hears of a moved caret a little later.
  const isPicked = !selection.empty && !view.dom.ownerDocument.getSelection()?.isCollapsed;
  if (isPicked)
    view.dispatch(tr.delete(selection.from, selection.to).setStoredMarks(looksOfNewWords(view.state)));
  return false;
}

function wordsBetween(doc: Node, from: number, to: number): Node[] {
  const words: Node[] = [];
  doc.nodesBetween(from, to, (node) => {
    if (node.isText) words.push(node);
  });
  return words;
}
