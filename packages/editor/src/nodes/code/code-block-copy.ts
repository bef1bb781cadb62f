import { Extension } from '@tiptap/core';
import { type EditorState, Plugin, PluginKey } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { createBrowserClipboard } from '@velmora/core/web/platform/browser-clipboard';
import { CodeBlockView, type CopyText } from './code-block-view';

const browserCopyText: CopyText = (text) => createBrowserClipboard().writeText(text);

/**
 * Adds the copy button to each code block. The node, its input rule and its Markdown are those of Tiptap's starter
 * kit.
 */
export const CodeBlockCopy = Extension.create<{ copyText: CopyText }>({
  name: 'codeBlockCopy',
  addOptions: () => ({ copyText: browserCopyText }),
  addProseMirrorPlugins() {
    const { copyText } = this.options;
    return [
      new Plugin({
        key: new PluginKey('codeBlockCopy'),
        props: {
          nodeViews: { codeBlock: (node) => new CodeBlockView(node, copyText) },
          decorations: markOfCaret,
        },
      }),
    ];
  },
});

/** Marks the block with the caret. The styles allow the browser to skip the others while they are not visible. */
function markOfCaret({ doc, selection: { $from } }: EditorState): DecorationSet | null {
  if (!$from.parent.type.spec.code) return null;
  return DecorationSet.create(doc, [Decoration.node($from.before(), $from.after(), { class: 'has-caret' })]);
}
