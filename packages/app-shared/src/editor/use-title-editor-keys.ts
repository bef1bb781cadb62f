import type { Editor } from '@tiptap/core';
import type { KeyHook } from '@velmora/editor/content-editor/editor-keys';
import { createTitleKeys, type TitleBox } from '@velmora/editor/content-editor/title-keys';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useState, type KeyboardEvent, type RefObject } from 'react';

export interface TitleEditorKeysOptions {
  /** Null while no title input is on the screen. The keys then do nothing. */
  titleInput: RefObject<TitleBox | null>;
  editor: Editor | null;
  draft(): string;
  setDraft(title: string): void;
  /** Called when a key has changed the title. */
  onTitleChanged?(): void;
}

export interface TitleEditorKeys {
  onTitleEnter(event: KeyboardEvent): void;
  onTitleArrowDown(event: KeyboardEvent): void;
  /** For the `keydownHook` of the editor. */
  onHostKeydown: KeyHook;
}

/**
 * Makes the keyboard treat a title input and the body below it as one document. The returned functions never change.
 */
export function useTitleEditorKeys(options: TitleEditorKeysOptions): TitleEditorKeys {
  const { read: latest } = useLatest(options);

  // The caret can only be set after the joined title was rendered. Each join creates a new object, so that this works
  // twice at the same position.
  const [joinPoint, setJoinPoint] = useState<{ caret: number } | null>(null);
  useLayoutEffect(() => {
    if (!joinPoint) return;
    const input = latest().titleInput.current;
    input?.focus();
    input?.setSelectionRange(joinPoint.caret, joinPoint.caret);
  }, [joinPoint, latest]);

  const [keys] = useState((): TitleEditorKeys => {
    const { onTitleEnter, onTitleArrowDown, onHostKeydown } = createTitleKeys({
      input: () => latest().titleInput.current,
      editor: () => latest().editor,
      draft: () => latest().draft(),
      setDraft: (title) => latest().setDraft(title),
      onTitleChanged: () => latest().onTitleChanged?.(),
      focusTitleAt: (caret) => setJoinPoint({ caret }),
    });
    return {
      onTitleEnter: ({ nativeEvent }) => onTitleEnter(nativeEvent),
      onTitleArrowDown: ({ nativeEvent }) => onTitleArrowDown(nativeEvent),
      onHostKeydown,
    };
  });
  return keys;
}
