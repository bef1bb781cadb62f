import { cn } from '@velmora/core/cn';
import { TOKEN_COLOUR_CLASS } from '@velmora/core/code/token-colours';
import type { EditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import type { Tell } from '@velmora/editor/content-editor/editor-adapter';
import type { PictureSource } from '@velmora/editor/nodes/image/draw-latest-src';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useLayoutEffect, useState } from 'react';
import { buildEditorOptions } from './build-editor-options';
import type { ContentEditorProps, EditorHost } from './content-editor-props';
import { BlockDragBox } from './drag/block-drag-box';
import { useBlockDragScroll } from './drag/use-block-drag-scroll';
import './editor.css';
import { holdLiveSurface } from './live-surface';
import { FilePickInputs } from './uploads/file-pick-inputs';
import { useFilePickRoute } from './uploads/use-file-pick-route';
import { useAddressQuestion } from './use-address-question';
import { useBuiltEditor } from './use-built-editor';
import { useEditorPresses } from './use-editor-presses';
import { useEditorReady } from './use-editor-ready';
import { usePointerKind } from './use-pointer-kind';

const PLACEHOLDER = "輸入 Markdown 語法或 '/' 選擇區塊";

export interface EditorSurfaceProps extends Omit<ContentEditorProps, 'host'>, EditorHost {
  libs: EditorLibs;
  tell: Tell;
  /** The site's origin: a pasted picture that lives there is not copied. */
  origin: string;
  pictureSource: PictureSource;
}

/**
 * The editing area: the editor, and beside it every part that a person meets while writing. Typing never renders
 * it again; each part follows the editor by itself.
 */
export function EditorSurface(props: EditorSurfaceProps) {
  const { editable, adapter, tell, keydownHook, onDocChanged, onUpdate, smallText, fillHeight } = props;
  const clipboard = useClipboard();
  const pointerKind = usePointerKind(props.pointerKind);
  const addressQuestion = useAddressQuestion();
  const askForAddress = props.askForAddress ?? addressQuestion.ask;

  const forMenus = { editable, adapter, tell, askForAddress, pointerKind };
  const [live] = useState(() => holdLiveSurface(forMenus));

  const forEditor = { adapter, keydownHook, onDocChanged, onUpdate, tell };
  const [{ options, media, takeLatest }] = useState(() => {
    const { libs, docMode = 'plain', extraExtensions = [], content, origin, pictureSource } = props;
    const copyText = (text: string) => clipboard.writeText(text);
    const settings = { docMode, content, extraExtensions, origin, pictureSource, copyText };
    return buildEditorOptions(
      libs,
      { ...settings, placeholder: PLACEHOLDER },
      { ...forEditor, editor: null },
    );
  });
  const { editor, root, attachRoot } = useBuiltEditor(options);
  const { open: openPicker, ...pickInputs } = useFilePickRoute({
    pickFiles: props.pickFiles,
    askPicker: props.askPicker,
    media,
    editable,
  });

  useLayoutEffect(() => {
    takeLatest({ ...forEditor, editor });
    live.take({ ...forMenus, editor, openPicker });
  });
  useEditorPresses(root, editable);
  useBlockDragScroll({ editor, root, editable });
  useLayoutEffect(() => editor?.setEditable(editable), [editor, editable]);
  useEditorReady({ editor, root, rootRef: props.rootRef, onReady: props.onReady });

  return (
    <>
      <div className={cn('relative', fillHeight && 'flex grow flex-col')}>
        <div
          ref={attachRoot}
          className={cn(
            'editor-root',
            TOKEN_COLOUR_CLASS,
            smallText && 'editor-small',
            fillHeight && 'editor-fill',
          )}
        />
        {editor && root && (
          <BlockDragBox editor={editor} root={root} editable={editable} pointerKind={pointerKind} />
        )}
        {addressQuestion.box}
      </div>
      {editable && <FilePickInputs {...pickInputs} />}
    </>
  );
}
