import {
  TEXT_INPUT_SELECTOR,
  editorShortcutOf,
  isMacPlatform,
} from '@velmora/core/media-editor/image-editor/editor-shortcuts';
import { usePageKeys } from '@velmora/hooks/shared/use-page-keys';

export interface EditorShortcutHandlers {
  undo(): void;
  redo(): void;
  /** Returns whether something was deleted. If not, the key keeps its normal function. */
  remove(): boolean;
}

/** The keyboard shortcuts of the editor. They work on the whole page, except in text boxes and below dialogs. */
export function useEditorShortcuts(handlers: EditorShortcutHandlers): void {
  usePageKeys((event) => {
    const shortcut = editorShortcutOf(event, isMacPlatform(navigator.platform));
    if (!shortcut || isTypedIn(event.target)) return;
    const isHandled = handlers[shortcut]() !== false;
    if (isHandled) event.preventDefault();
  });
}

const isTypedIn = (target: EventTarget | null) =>
  target instanceof Element && target.closest(TEXT_INPUT_SELECTOR) !== null;
