import { Editor } from '@tiptap/core';
import { EditorState, Plugin } from '@tiptap/pm/state';
import { MOST_TEXT } from '@velmora/core/media-editor/image-editor/stored-layer';
import { textLayerOf } from '@velmora/core/media-editor/image-editor/text-layer';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { documentOf, htmlOfDocument } from './text-document';
import { allWordsOf, textExtensions } from './text-extensions';
import { PASTE_PROPS } from './text-paste';

/** The rich-text editor for all text layers. Only one layer can be open. */
export interface TextEditor {
  editor: Editor;
  /** Shows the text of a layer in `slot`, with everything selected. Returns the function that ends the typing. */
  open(layerId: string, slot: HTMLElement): () => void;
  destroy(): void;
}

export function createTextEditor(store: ImageEditorStore, onTooLong: () => void): TextEditor {
  /** The id of the layer whose text is in the editor. */
  let openId: string | null = null;

  const editor = new Editor({
    extensions: textExtensions(),
    // `textExtensions` contains its own keymap.
    enableCoreExtensions: { keymap: false },
    injectCSS: false,
    // Input rules would replace characters that people may want to type, such as "~~".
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
      // This creates a new state, so that Ctrl+Z never brings back the text of another layer.
      view.updateState(
        EditorState.create({ doc, selection: allWordsOf(doc), plugins: [...view.state.plugins] }),
      );
      view.focus();
      // This updates the toolbar.
      view.dispatch(view.state.tr);
      return () => {
        openId = null;
        // Ends a composition while the editor is still mounted.
        view.dom.blur();
        view.dom.remove();
      };
    },
    destroy: () => editor.destroy(),
  };
}
