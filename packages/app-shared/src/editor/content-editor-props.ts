import type { AnyExtension, Editor } from '@tiptap/core';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import type { DocMode } from '@velmora/editor/content-editor/build/editor-build-options';
import type { EditorUpdate } from '@velmora/editor/content-editor/build/editor-update-handler';
import type { TouchDragHost } from '@velmora/editor/content-editor/drag/touch-block-drag';
import type { EditorAdapter, Tell } from '@velmora/editor/content-editor/editor-adapter';
import type { KeyHook } from '@velmora/editor/content-editor/editor-keys';
import type { FormatBarHost } from '@velmora/editor/content-editor/format-bar/format-bar-state';
import type { AskForAddress } from '@velmora/editor/content-editor/link-commands';
import type { SlashItem } from '@velmora/editor/content-editor/slash-items';
import type { RefObject } from 'react';
import type { AskPicker, PickFiles } from './uploads/editor-pick';

/** Props marked "read once" are only used to create the editor. To show another body, give the editor another key. */
export interface ContentEditorProps {
  editable: boolean;
  adapter: EditorAdapter;
  /** Read once. The default is "plain". */
  docMode?: DocMode;
  /** Read once, in plain mode only: a `BodyDoc`, HTML or a list of nodes. */
  content?: unknown;
  /** Read once. In collab mode, one of them must provide the document. */
  extraExtensions?: readonly AnyExtension[];
  /** Read once. Additional items for the list of block types. */
  extraSlashItems?: readonly SlashItem[];
  smallText?: boolean;
  /** Grows to the bottom of a flex column, so that a click below the last line is still in the body. */
  fillHeight?: boolean;
  /** Called before the editor handles a key, except Tab and the keys that a block menu has handled. */
  keydownHook?: KeyHook;
  /** Called once for each editor, when it is mounted and `editable` is applied. */
  onReady?(editor: Editor): void;
  /** In plain mode only. Called with the whole body after each change. */
  onUpdate?(body: BodyDoc): void;
  onDocChanged?(change: EditorUpdate): void;
  /** Set to the element that contains the editor. */
  rootRef?: RefObject<HTMLElement | null>;
  /** If it is given at first, it must always be given. */
  pointerKind?: PointerKind;
  /** Replaces the picker in `EditorAskPickerContext`. */
  askPicker?: AskPicker;
  host?: EditorHost;
}

/** For a host that replaces parts of the editor's interface with its own. */
export interface EditorHost {
  /** Picks and uploads files in place of the editor. */
  pickFiles?: PickFiles;
  askForAddress?: AskForAddress;
  /** Shows the editor's messages in place of the shell's toast. */
  tell?: Tell;
  /** Read once. The host then shows its own toolbar, and none appears over selected text. */
  formatBar?: FormatBarHost;
  /** Told when a block is dragged by touch. For a host with its own scrolling element. */
  touchDragHost?: TouchDragHost;
}
