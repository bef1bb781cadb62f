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

/** Props marked "read once" build the editor. To show another body, draw the editor under another key. */
export interface ContentEditorProps {
  editable: boolean;
  adapter: EditorAdapter;
  /** Read once. "plain" when not given. */
  docMode?: DocMode;
  /** Read once, in plain mode only: a `BodyDoc`, HTML or a list of nodes. */
  content?: unknown;
  /** Read once. In collab mode one of them owns the document. */
  extraExtensions?: readonly AnyExtension[];
  /** Read once. The host's own rows of the block list. */
  extraSlashItems?: readonly SlashItem[];
  smallText?: boolean;
  /** Grows to the bottom of a flex column, so that a click below the last line still lands in the body. */
  fillHeight?: boolean;
  /** Asked after the editor's own keys and the block menus. */
  keydownHook?: KeyHook;
  /** Called once for each editor, when it is drawn and holds `editable`. */
  onReady?(editor: Editor): void;
  /** Plain mode only: called with the whole body after each change. */
  onUpdate?(body: BodyDoc): void;
  onDocChanged?(change: EditorUpdate): void;
  /** Receives the element that the editor is drawn in. */
  rootRef?: RefObject<HTMLElement | null>;
  /** A host that hands one at first must keep handing one. */
  pointerKind?: PointerKind;
  /** Takes the place of the picker in `EditorAskPickerContext`. */
  askPicker?: AskPicker;
  host?: EditorHost;
}

/** What a host that draws its own screen parts does in the editor's place. */
export interface EditorHost {
  /** The host picks and uploads files itself. */
  pickFiles?: PickFiles;
  askForAddress?: AskForAddress;
  /** Shows the editor's notices, which otherwise go to the shell's toast. */
  tell?: Tell;
  /** Read once. The host draws the tool bar, in place of the one over selected words. */
  formatBar?: FormatBarHost;
  /** A host whose own scroll holds the editor is told about a finger's drag of a block. */
  touchDragHost?: TouchDragHost;
}
