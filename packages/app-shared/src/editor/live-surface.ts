import type { Editor } from '@tiptap/core';
import type { PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import type { EditorAdapter, Tell } from '@velmora/editor/content-editor/editor-adapter';
import { openLink, type AskForAddress } from '@velmora/editor/content-editor/link-commands';
import { openBookmark } from '@velmora/editor/content-editor/open-bookmark';
import type { SlashContext } from '@velmora/editor/content-editor/slash-items';
import { holdValue, type Holder } from '@velmora/hooks/shared/hold-value';
import type { PickKind } from './uploads/editor-pick';

/** The newest values of an editing surface, which its menus read at the moment they act. */
export interface LiveSurface {
  editor: Editor | null;
  editable: boolean;
  adapter: EditorAdapter;
  tell: Tell;
  openPicker(kind: PickKind): void;
  askForAddress: AskForAddress;
  pointerKind: PointerKind;
}

/** The menus are made before the editor and its picker, which arrive with the first commit. */
export function holdLiveSurface(first: Omit<LiveSurface, 'editor' | 'openPicker'>): Holder<LiveSurface> {
  return holdValue<LiveSurface>({ ...first, editor: null, openPicker() {} });
}

/** What a row of the block list runs against. */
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
