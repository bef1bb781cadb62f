import { Mark, type Node } from '@tiptap/pm/model';
import { type EditorState, Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/** Returns the styles for new text: those at the start of the selection, or otherwise those nearest to the caret. */
export function stylesOfNewWords({ doc, selection, storedMarks }: EditorState): readonly Mark[] {
  if (storedMarks) return storedMarks;
  const { from, to, $from } = selection;
  const words =
    wordsBetween(doc, from, to)[0] ??
    [$from.nodeBefore, $from.nodeAfter].find((node) => node?.isText) ??
    wordsBetween(doc, 0, from).at(-1) ??
    wordsBetween(doc, to, doc.content.size)[0];
  return words?.marks ?? Mark.none;
}

/**
 * Gives new text the right styles, whether it comes from the keyboard, an input method, dictation or an emoji picker.
 */
export function keepStylesOfNewWords(): Plugin {
  return new Plugin({
    appendTransaction(transactions, before, after) {
      const { selection, storedMarks, tr } = after;
      if (!selection.empty || storedMarks) return null;
      // A person who deletes the whole text of a line to type another one expects to keep its size and colour. The same
      // is true if they choose styles for the next text and then click at the caret to continue typing.
      const isAsBefore = transactions.some(({ docChanged }) => docChanged)
        ? selection.$from.parent.content.size === 0
        : selection.eq(before.selection);
      const styles = stylesOfNewWords(isAsBefore ? before : after);
      // If there is no text before the caret in its line, the library would give new text no styles.
      return Mark.sameSet(styles, selection.$from.marks()) ? null : tr.setStoredMarks(styles);
    },
    props: {
      handleDOMEvents: {
        compositionstart: deleteSelectedWords,
        beforeinput: (view, { inputType }) => inputType === 'insertText' && deleteSelectedWords(view),
      },
    },
  });
}

/**
 * Deletes the selected text before new text is typed. The browser would do that too, but if the selection has several
 * lines or styles, it mixes them up, and also changes the text beside it.
 */
function deleteSelectedWords(view: EditorView): false {
  const { selection, tr } = view.state;
  // The browser may be ahead of the library, which is told a little later that the caret has moved.
  const isPicked = !selection.empty && !view.dom.ownerDocument.getSelection()?.isCollapsed;
  if (isPicked)
    view.dispatch(tr.delete(selection.from, selection.to).setStoredMarks(stylesOfNewWords(view.state)));
  return false;
}

function wordsBetween(doc: Node, from: number, to: number): Node[] {
  const words: Node[] = [];
  doc.nodesBetween(from, to, (node) => {
    if (node.isText) words.push(node);
  });
  return words;
}
