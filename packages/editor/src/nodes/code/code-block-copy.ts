import { Extension } from '@tiptap/core';
import { Plugin, PluginKey } from '@tiptap/pm/state';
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
        props: { nodeViews: { codeBlock: (node) => new CodeBlockView(node, copyText) } },
      }),
    ];
  },
});
