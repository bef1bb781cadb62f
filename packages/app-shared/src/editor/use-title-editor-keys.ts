import type { Editor } from '@tiptap/core';
import type { KeyHook } from '@velmora/editor/content-editor/editor-keys';
import { createTitleKeys, type TitleBox } from '@velmora/editor/content-editor/title-keys';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useLayoutEffect, useState, type KeyboardEvent, type RefObject } from 'react';

export interface TitleEditorKeysOptions {
  /** Empty while no title box is drawn; the keys then do nothing. */
  titleInput: RefObject<TitleBox | null>;
  editor: Editor | null;
  draft(): string;
  setDraft(title: string): void;
  /** Called after a key rewrote the title. */
  onTitleChanged?(): void;
}

export interface TitleEditorKeys {
  onTitleEnter(event: KeyboardEvent): void;
  onTitleArrowDown(event: KeyboardEvent): void;
  /** The `keydownHook` of the content editor. */
  onHostKeydown: KeyHook;
}

/** Makes a title box and the body under it behave as one document. The keys keep their identity. */
export function useTitleEditorKeys(options: TitleEditorKeysOptions): TitleEditorKeys {
  const { read: latest } = useLatest(options);

  // The caret can only be set once the joined title is drawn. Each join is a new object, even at the same place.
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
