import type { Editor } from '@tiptap/core';
import type { PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import type { EditorAdapter, Tell } from '@velmora/editor/content-editor/editor-adapter';
import { openLink, type AskForAddress } from '@velmora/editor/content-editor/link-commands';
import { openBookmark } from '@velmora/editor/content-editor/open-bookmark';
import type { SlashContext } from '@velmora/editor/content-editor/slash-items';
import { holdValue, type Holder } from '@velmora/hooks/shared/hold-value';
import type { PickKind } from './uploads/editor-pick';

/** The current values of an editing area. Its menus read them when they act. */
export interface LiveSurface {
  editor: Editor | null;
  editable: boolean;
  adapter: EditorAdapter;
  tell: Tell;
  openPicker(kind: PickKind): void;
  askForAddress: AskForAddress;
  pointerKind: PointerKind;
}

/**
 * Holds the values for the menus, which are created before the editor and its picker. These two are filled in after the
 * first render.
 */
export function holdLiveSurface(first: Omit<LiveSurface, 'editor' | 'openPicker'>): Holder<LiveSurface> {
  return holdValue<LiveSurface>({ ...first, editor: null, openPicker() {} });
}

/** Returns what an item of the block list needs to run. */
export function slashContext(
  { adapter, tell, openPicker, askForAddress }: LiveSurface,
  editor: Editor,
): SlashContext {
  return {
    editor,
    openImage: () => openPicker('picture'),
    openFile: () => openPicker('file'),
    openBookmark: () => void openBookmark(editor, adapter, tell, askForAddress),
    openLink: () => void openLink(editor, askForAddress),
  };
}
