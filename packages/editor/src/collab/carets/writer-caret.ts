import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { Decoration, DecorationSet, type EditorView } from '@tiptap/pm/view';
import type { ShownWriter, WriterCaretMoves } from '@velmora/core/web/collab/body-writers';
import { renderWriterCaret } from './caret-drawings';

export interface WriterCaret extends WriterCaretMoves {
  extension: Extension;
}

const WRITERS = new PluginKey<readonly ShownWriter[]>('writerCaret');

/**
 * Shows the carets of the agents and workflows that have just written, each at the end of the block that it changed
 * last.
 */
export function createWriterCaret(): WriterCaret {
  const views = new Set<EditorView>();

  function replace(key: string, ...added: ShownWriter[]): void {
    for (const view of views) {
      const others = WRITERS.getState(view.state)?.filter((writer) => writer.key !== key) ?? [];
      view.dispatch(view.state.tr.setMeta(WRITERS, [...others, ...added]).setMeta('addToHistory', false));
    }
  }

  const plugin = () =>
    new Plugin<readonly ShownWriter[]>({
      key: WRITERS,
      state: {
        init: () => [],
        apply: (transaction, writers) =>
          (transaction.getMeta(WRITERS) as ShownWriter[] | undefined) ?? writers,
      },
      props: { decorations: (state) => decorationsOf(state.doc, WRITERS.getState(state) ?? []) },
      view(view) {
        views.add(view);
        return { destroy: () => views.delete(view) };
      },
    });

  return {
    extension: Extension.create({ name: 'writerCaret', addProseMirrorPlugins: () => [plugin()] }),
    show: (writer) => replace(writer.key, writer),
    hide: (key) => replace(key),
  };
}

/**
 * Returns the end of the last text in a top-level block, at any depth. For a block without text, returns the position
 * after it.
 */
function endOfBlock(doc: Node, block: number): number {
  const index = Math.max(0, Math.min(block, doc.childCount - 1));
  let node = doc.child(index);
  let end = doc.children.slice(0, index + 1).reduce((sum, { nodeSize }) => sum + nodeSize, 0);
  while (!node.isTextblock && node.lastChild) {
    node = node.lastChild;
    end--;
  }
  return node.isTextblock ? end - 1 : end;
}

function decorationsOf(doc: Node, writers: readonly ShownWriter[]): DecorationSet | null {
  if (writers.length === 0 || doc.childCount === 0) return null;
  const widgets = writers.map((writer) =>
    Decoration.widget(endOfBlock(doc, writer.block), () => renderWriterCaret(writer), {
      key: `${writer.key}@${writer.block}`,
      side: 1,
    }),
  );
  return DecorationSet.create(doc, widgets);
}
