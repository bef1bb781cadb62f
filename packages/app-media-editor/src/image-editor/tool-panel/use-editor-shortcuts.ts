import {
  EDITOR_TYPING_IN,
  editorShortcutOf,
  isMacPlatform,
} from '@velmora/core/media-editor/image-editor/editor-shortcuts';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';

export interface EditorShortcutHandlers {
  undo(): void;
  redo(): void;
  /** Returns whether it removed something. Otherwise the key keeps its own effect. */
  remove(): boolean;
}

/** The keys of the editor, wherever on the page they are pressed. Under a window that covers it, they do nothing. */
export function useEditorShortcuts(handlers: EditorShortcutHandlers): void {
  usePageKeys((event) => {
    const shortcut = editorShortcutOf(event, isMacPlatform(navigator.platform));
    if (!shortcut || isTypedIn(event.target)) return;
    const isTaken = handlers[shortcut]() !== false;
    if (isTaken) event.preventDefault();
  });
}

const isTypedIn = (target: EventTarget | null) =>
  target instanceof Element && target.closest(EDITOR_TYPING_IN) !== null;
