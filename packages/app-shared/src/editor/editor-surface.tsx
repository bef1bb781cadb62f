/*
 * Assembles the editing area: it builds the editor, mounts it in its root element and puts the
 * block menus, drag controls, popups and file inputs around it. The menus come first, because the
 * editor's options need parts of them. The editor and the file picker exist only later, so a
 * layout effect hands the current values to the menus through `live` and to the editor's callbacks
 * through `takeLatest`. Controls that work on the editor are drawn once it exists, and some of
 * them also wait for the root or for editing to be allowed.
 */
import { cn } from '@velmora/core/look/cn';
import { TOKEN_COLOUR_CLASS } from '@velmora/core/code/token-colours';
import { awaitsBlocks } from '@velmora/core/web/document/late-blocks';
import { openFromChip } from '@velmora/editor/content-editor/block-menus/block-menus';
import type { EditorLibs } from '@velmora/editor/content-editor/build/editor-libs';
import type { Tell } from '@velmora/editor/content-editor/editor-adapter';
import { openChipOnBar } from '@velmora/editor/content-editor/format-bar/host-format-bar';
import type { PictureSource } from '@velmora/editor/nodes/image/draw-latest-src';
import { useClipboard } from '@velmora/hooks/platform/platform-context';
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { useLayoutEffect, useState } from 'react';
import { BlockActions } from './block-menus/block-actions';
import { ChooseBlockMenu } from './block-menus/choose-block-menu';
import { LineHandle } from './block-menus/line-handle';
import { useBlockMenus } from './block-menus/use-block-menus';
import { useSurfaceMenus } from './block-menus/use-surface-menus';
import { buildEditorOptions } from './build-editor-options';
import type { ContentEditorProps, EditorHost } from './content-editor-props';
import { BlockDragBox } from './drag/block-drag-box';
import { TouchDropLine } from './drag/touch-drop-line';
import { useBlockDragScroll } from './drag/use-block-drag-scroll';
import { useTouchBlockDrag } from './drag/use-touch-block-drag';
import './editor.css';
import { LinkHover } from './links/link-hover';
import { TableControls } from './tables/table-controls';
import { BubbleToolbar } from './toolbar/bubble-toolbar';
import { useHostFormatBar } from './toolbar/use-host-format-bar';
import { FilePickInputs } from './uploads/file-pick-inputs';
import { useFilePickRoute } from './uploads/use-file-pick-route';
import { useAddressQuestion } from './use-address-question';
import { useBuiltEditor } from './use-built-editor';
import { useEditable } from './use-editable';
import { useEditorPresses } from './use-editor-presses';
import { useEditorReady } from './use-editor-ready';
import { usePointerKind } from './use-pointer-kind';

const PLACEHOLDER = "輸入 Markdown 語法或 '/' 選擇區塊";

/**
 * The host's values stand flat beside the other props here, not nested under `host`.
 */
export interface EditorSurfaceProps extends Omit<ContentEditorProps, 'host'>, EditorHost {
  libs: EditorLibs;
  tell: Tell;
  /** The site's origin. Pasted pictures from there are not copied. */
  origin: string;
  pictureSource: PictureSource;
}

/**
 * The editor with all its menus and controls. Typing never renders it again, because each part follows the editor by
 * itself.
 */
export function EditorSurface(props: EditorSurfaceProps) {
  const { editable, adapter, tell, keydownHook, onDocChanged, onUpdate, smallText, fillHeight } = props;
  const clipboard = useClipboard();
  const pointerKind = usePointerKind(props.pointerKind);
  const addressQuestion = useAddressQuestion();
  // A host's own way of asking for an address wins over the built-in question.
  const askForAddress = props.askForAddress ?? addressQuestion.ask;

  // `editor` and `openPicker` are missing here because neither exists yet. The layout effect below
  // adds them.
  const forMenus = { editable, adapter, tell, askForAddress, pointerKind };
  const { live, menuItems, menus, handle } = useSurfaceMenus(forMenus, props.extraSlashItems);
  const { slash, actions, chip } = menus;

  // `menuKeys` gives the slash menu a say in the key presses of the editor.
  const forEditor = { adapter, keydownHook, onDocChanged, onUpdate, tell, menuKeys: slash.handleKeydown };
  // Runs on the first render only. A later change of `content`, `docMode`, `origin`,
  // `pictureSource` or `extraExtensions` does not reach the options, so a host that needs other
  // values has to mount the surface anew. The values in `forEditor` are different: `takeLatest`
  // renews them.
  const [{ options, media, takeLatest }] = useState(() => {
    const { libs, docMode = 'plain', content, origin, pictureSource } = props;
    const extraExtensions = [handle.extension, ...(props.extraExtensions ?? [])];
    const copyText = (text: string) => clipboard.writeText(text);
    const settings = { docMode, content, extraExtensions, origin, pictureSource, copyText };
    return buildEditorOptions(
      libs,
      { ...settings, placeholder: PLACEHOLDER },
      { ...forEditor, editor: null },
    );
  });
  const { editor, root, attachRoot } = useBuiltEditor(options);
  // A state setter serves as the ref, so the surface renders again once the element is there. With
  // a plain ref, the hooks below would keep the null of the first render until something else
  // caused another.
  const [frame, setFrame] = useState<HTMLElement | null>(null);
  const { open: openPicker, ...pickInputs } = useFilePickRoute({
    pickFiles: props.pickFiles,
    askPicker: props.askPicker,
    media,
    editable,
  });

  // There is no dependency list, so this runs after each render and before the paint. Menus and
  // editor callbacks that act later then find the values of the latest render, not those from when
  // they were created.
  useLayoutEffect(() => {
    takeLatest({ ...forEditor, editor });
    live.set({ ...forMenus, editor, openPicker });
  });
  // The area counts as unsaved while `awaitsBlocks` reports that the frame is still waiting for
  // blocks.
  useUnsavedForm({ hasUnsaved: () => awaitsBlocks(frame), words: () => '' });
  useEditorPresses(root, editable);
  useEditable(editor, editable);
  useBlockMenus({ menus, editor, editable, root, pointerKind });
  // If there is a bar, it changes three things below: the line handle becomes `gripOnly`, opening
  // the handle leads to the bar instead of the menu at the chip, and the bubble toolbar is not
  // drawn.
  const bar = useHostFormatBar({ formatBar: props.formatBar, editor, items: menuItems, live, chip });
  const { chipProps, dropLine } = useTouchBlockDrag({
    editor,
    chip,
    pointerKind,
    host: frame,
    dragHost: props.touchDragHost,
  });
  useBlockDragScroll({ editor, root, editable });
  useEditorReady({ editor, root, rootRef: props.rootRef, onReady: props.onReady });

  return (
    <>
      <div ref={setFrame} className={cn('relative', fillHeight && 'flex grow flex-col')}>
        {editor && editable && (
          <LineHandle
            editor={editor}
            chip={chip}
            handle={handle.element}
            chipProps={chipProps}
            gripOnly={bar !== undefined}
            onOpen={(event) => (bar ? openChipOnBar(menus, bar) : openFromChip(event, { ...menus, editor }))}
          />
        )}
        {dropLine && <TouchDropLine box={dropLine} />}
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
        {editor && <TableControls editor={editor} root={root} editable={editable} />}
        {editor && <LinkHover editor={editor} root={root} editable={editable} />}
        {editor && !bar && (
          <BubbleToolbar editor={editor} editable={editable} askForAddress={askForAddress} />
        )}
        {addressQuestion.box}
        <ChooseBlockMenu store={slash} />
        <BlockActions store={actions} />
      </div>
      {editable && <FilePickInputs {...pickInputs} />}
    </>
  );
}
