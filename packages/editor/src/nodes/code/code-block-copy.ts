import { Extension } from '@tiptap/core';
import { type EditorState, Plugin, PluginKey } from '@tiptap/pm/state';
import { Decoration, DecorationSet } from '@tiptap/pm/view';
import { createBrowserClipboard } from '@velmora/core/web/platform/browser-clipboard';
import { CodeBlockView, type CopyText } from './code-block-view';

const browserCopyText: CopyText = (text) => createBrowserClipboard().writeText(text);

/** Gives each code block its copy button. The node, its fence shortcut and its Markdown stay the starter kit's. */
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

/** Marks the block of the caret. The styles let the browser skip the others while they are out of view. */
function markOfCaret({ doc, selection: { $from } }: EditorState): DecorationSet | null {
  if (!$from.parent.type.spec.code) return null;
  return DecorationSet.create(doc, [Decoration.node($from.before(), $from.after(), { class: 'has-caret' })]);
}
