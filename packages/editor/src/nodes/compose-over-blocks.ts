import { type Editor, Extension } from '@tiptap/core';
import { isNodeRangeSelection } from '@tiptap/extension-node-range';
import type { ResolvedPos } from '@tiptap/pm/model';
import { NodeSelection, Plugin, PluginKey, Selection } from '@tiptap/pm/state';
import { changeMapping } from '../content-editor/change-mapping';
import { compositionEnd } from '../content-editor/media/composition-end';

/** Selected blocks that are replaced by composed text, and the line among them in which it is composed. */
interface Picked {
  from: number;
  line: number;
  to: number;
}

const key = new PluginKey<Picked | null>('composeOverBlocks');

/**
 * Makes it possible to replace selected blocks by typing with an input method. Without a line for it, the composition
 * would begin in the paragraph above and leave its first character there. So a line is added, and the blocks are only
 * deleted after the composition. The browser counts letters from the original selection, so they must still be in
 * their place.
 */
export const ComposeOverBlocks = Extension.create({
  name: 'composeOverBlocks',
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin<Picked | null>({
        key,
        state: {
          init: () => null,
          apply(transaction, picked) {
            const set: Picked | null | undefined = transaction.getMeta(key);
            if (set !== undefined) return set;
            if (!picked || !transaction.docChanged) return picked;
            const mapping = changeMapping(transaction);
            const [from, line, to] = [picked.from, picked.line, picked.to].map((pos) => mapping.map(pos));
            return { from: from!, line: line!, to: to! };
          },
        },
        props: {
          handleDOMEvents: {
            compositionstart: () => addLineToComposeIn(editor),
            compositionend: () => void compositionEnd(editor).then(() => deleteReplacedBlocks(editor)),
            beforeinput: (_view, event) => replaceBlocks(editor, event),
          },
        },
      }),
    ];
  },
});

/**
 * An input method, a list of emoji or a dictation can also insert text without a composition and without a key. The
 * browser would then delete the selected blocks by itself, and with them a part of the table below.
 */
function replaceBlocks(editor: Editor, event: InputEvent): boolean {
  if (event.inputType !== 'insertText' || event.isComposing || !event.data) return false;
  if (!editor.isEditable || !isBlockSelection(editor.state.selection)) return false;
  event.preventDefault();
  editor.view.dispatch(editor.state.tr.insertText(event.data).scrollIntoView());
  return true;
}

const isBlockSelection = (selection: Selection) =>
  (selection instanceof NodeSelection && selection.node.isBlock) || isNodeRangeSelection(selection);

function addLineToComposeIn(editor: Editor): void {
  const { selection, tr, doc } = editor.state;
  if (!editor.isEditable || !isBlockSelection(selection)) return;

  const { from, to } = selection;
  const at = firstLineFrom(doc.resolve(from), to);
  const $at = doc.resolve(at);
  const line = $at.parent.contentMatchAt($at.index()).defaultType?.createAndFill();
  if (!line) return;
  tr.insert(at, line).setSelection(Selection.near(tr.doc.resolve(at + 1)));
  editor.view.dispatch(tr.setMeta(key, { from, line: at, to: to + line.nodeSize }));
}

/** The browser begins at the first letter in the selection, or after the selection if there is none. */
function firstLineFrom($from: ResolvedPos, to: number): number {
  let pos = $from.pos;
  for (let index = $from.index(); pos < to; index += 1) {
    const block = $from.parent.child(index);
    if (block.isTextblock || block.firstChild?.isTextblock) return pos;
    pos += block.nodeSize;
  }
  return to;
}

function deleteReplacedBlocks(editor: Editor): void {
  const picked = !editor.isDestroyed && key.getState(editor.state);
  if (!picked) return;
  const { tr, doc } = editor.state;
  const line = doc.nodeAt(picked.line);
  if (line) {
    const behind = picked.line + line.nodeSize;
    // If the composition was cancelled, its line is removed and the blocks stay.
    if (line.textContent === '') tr.delete(picked.line, behind);
    else tr.delete(behind, picked.to).delete(picked.from, picked.line);
  }
  editor.view.dispatch(tr.setMeta(key, null));
}
