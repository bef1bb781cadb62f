import type { Editor, EditorOptions } from '@tiptap/core';
import {
  editorBuildOptions,
  type EditorBuildSettings,
} from '@velmora/editor/content-editor/build/editor-build-options';
import type { EditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import { createEditorUpdateHandler } from '@velmora/editor/content-editor/build/editor-update-handler';
import { createClipboardProps } from '@velmora/editor/content-editor/clipboard/editor-clipboard';
import type { Tell } from '@velmora/editor/content-editor/editor-adapter';
import {
  createEditorKeyHandler,
  editorEscapeKeydown,
  type KeyHook,
} from '@velmora/editor/content-editor/editor-keys';
import { IMPORTS_MEDIA } from '@velmora/editor/content-editor/media/outside-media';
import { createMediaUpload, type MediaUpload } from '@velmora/editor/content-editor/media/media-upload';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import type { ContentEditorProps } from './content-editor-props';

/** Values that the editor's handlers read when they run, so that new props never create the editor again. */
export interface LatestEditorValues extends Pick<
  ContentEditorProps,
  'adapter' | 'keydownHook' | 'onDocChanged' | 'onUpdate'
> {
  editor: Editor | null;
  /** Handles the keys for an open block menu. */
  menuKeys?: KeyHook;
  tell: Tell;
}

export interface BuiltEditorOptions {
  options: Partial<EditorOptions>;
  media: MediaUpload;
  takeLatest(next: LatestEditorValues): void;
}

export function buildEditorOptions(
  libs: EditorLibs,
  { origin, ...settings }: EditorBuildSettings & { origin: string },
  first: LatestEditorValues,
): BuiltEditorOptions {
  const { read: latest, set: takeLatest } = holdValue(first);
  const editor = () => latest().editor;
  const media = createMediaUpload({
    editor,
    origin,
    adapter: () => latest().adapter,
    tell: (title, description) => latest().tell(title, description),
  });

  const options: Partial<EditorOptions> = {
    ...editorBuildOptions(libs, settings),
    editable: false,
    injectCSS: false,
    // The other paste rules would format plain text such as __init__. Markdown is handled separately, for the whole
    // pasted text.
    enablePasteRules: ['link'],
    onUpdate: createEditorUpdateHandler({
      docMode: settings.docMode,
      onDocChange: (changed, transaction) => latest().onDocChanged?.({ editor: changed, transaction }),
      onPlainUpdate: (body) => latest().onUpdate?.(body),
    }),
    onTransaction: ({ transaction }) => {
      if (transaction.getMeta(IMPORTS_MEDIA)) media.copyMediaOfImport(transaction.before);
    },
    editorProps: {
      attributes: () => ({
        'aria-label': '內容',
        // The Tab key indents.
        'aria-description': '按 Ctrl+Tab 離開內容。',
        'aria-multiline': 'true',
        'aria-readonly': String(!editor()?.options.editable),
      }),
      // Keeps the caret away from a sticky toolbar above and from the lower edge.
      scrollMargin: { top: 64, bottom: 48, left: 8, right: 8 },
      scrollThreshold: { top: 48, bottom: 16, left: 0, right: 0 },
      handleKeyDown: createEditorKeyHandler({
        editor,
        menus: (event) => latest().menuKeys?.(event) ?? false,
        host: () => latest().keydownHook,
      }),
      handleDOMEvents: { keydown: editorEscapeKeydown },
      ...createClipboardProps({ editor, media, origin }),
    },
  };
  return { options, media, takeLatest };
}
