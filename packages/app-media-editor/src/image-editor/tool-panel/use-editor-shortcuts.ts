import {
  EDITOR_TYPING_IN,
  editorShortcutOf,
  isMacPlatform,
} from '@velmora/core/media-editor/image-editor/editor-shortcuts';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect } from 'react';

export interface EditorShortcutHandlers {
  undo(): void;
  redo(): void;
  /** Returns whether it removed something. Otherwise the key keeps its own effect. */
  remove(): boolean;
}

/** The keys of the editor, wherever on the page they are pressed. Under a window that covers it, they do nothing. */
export function useEditorShortcuts(handlers: EditorShortcutHandlers): void {
  const latest = useLatest(handlers);

  useEffect(() => {
    const isMac = isMacPlatform(navigator.platform);
    const hear = (event: KeyboardEvent) => {
      const shortcut = editorShortcutOf(event, isMac);
      if (!shortcut || isTypedIn(event.target) || isEditorCovered()) return;
      const isTaken = latest.read()[shortcut]() !== false;
      if (isTaken) event.preventDefault();
    };
    window.addEventListener('keydown', hear);
    return () => window.removeEventListener('keydown', hear);
  }, [latest]);
}

const isTypedIn = (target: EventTarget | null) =>
  target instanceof Element && target.closest(EDITOR_TYPING_IN) !== null;

/** On what covers the editor without being a dialog. */
export const COVERS_EDITOR = { 'data-covers-editor': '' };

/** A panel at its button, such as a colour pick or 「設計檔案」, is a dialog too, but covers nothing. */
const PANEL = '[data-radix-popper-content-wrapper], [data-tool-window]';

const isEditorCovered = () =>
  [...document.querySelectorAll('[role="dialog"], [role="alertdialog"], [data-covers-editor]')].some(
    (element) => !element.closest(PANEL),
  );
