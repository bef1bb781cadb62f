import { Editor } from '@tiptap/core';
import { EditorState, Plugin } from '@tiptap/pm/state';
import { MOST_TEXT } from '@velmora/core/media-editor/image-editor/stored-layer';
import { textLayerOf } from '@velmora/core/media-editor/image-editor/text-layer';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { documentOf, htmlOfDocument } from './text-document';
import { allWordsOf, textExtensions } from './text-extensions';
import { PASTE_PROPS } from './text-paste';

/** The one rich-text editor in which the words of all text layers are typed, one layer at a time. */
export interface TextEditor {
  editor: Editor;
  /** Shows the words of a layer in `slot`, all of them picked. Returns what ends the typing. */
  open(layerId: string, slot: HTMLElement): () => void;
  destroy(): void;
}

export function createTextEditor(store: ImageEditorStore, onTooLong: () => void): TextEditor {
  /** Whose words the editor holds. */
  let openId: string | null = null;

  const editor = new Editor({
    extensions: textExtensions(),
    // `textExtensions` brings its own.
    enableCoreExtensions: { keymap: false },
    injectCSS: false,
    // They would turn signs that people write, such as "~~", into marks.
    enableInputRules: false,
    enablePasteRules: false,
    coreExtensionOptions: { clipboardTextSerializer: { blockSeparator: '\n' } },
    editorProps: {
      attributes: { 'aria-label': '文字內容', 'aria-multiline': 'true', spellcheck: 'false' },
      ...PASTE_PROPS,
    },
    onUpdate() {
      const { textToolbarLayerId, writeTextContent } = store.getState();
      if (textToolbarLayerId === openId) writeTextContent(htmlOfDocument(editor.state.doc));
    },
  });
  // A longer text could be saved, but not be read again.
  const boundLength = new Plugin({
    filterTransaction({ docChanged, doc }) {
      const fits = !docChanged || htmlOfDocument(doc).length <= MOST_TEXT;
      if (!fits) onTooLong();
      return fits;
    },
  });
  editor.registerPlugin(boundLength);

  return {
    editor,
    open(layerId, slot) {
      const { view, schema } = editor;
      const layer = textLayerOf(store.getState().layers.find(({ id }) => id === layerId));
      if (!layer) return () => {};
      const doc = documentOf(layer, schema);
      openId = layerId;
      slot.append(view.dom);
      // A new state, so that Ctrl+Z never brings back the words of another layer.
      view.updateState(
        EditorState.create({ doc, selection: allWordsOf(doc), plugins: [...view.state.plugins] }),
      );
      view.focus();
      // Tells the toolbar.
      view.dispatch(view.state.tr);
      return () => {
        openId = null;
        // Ends the word of an input method while the editor is still on the page.
        view.dom.blur();
        view.dom.remove();
      };
    },
    destroy: () => editor.destroy(),
  };
}
