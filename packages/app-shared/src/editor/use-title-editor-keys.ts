import type { Editor } from '@tiptap/core';
import { stopWritingAheadIfTitleIsGone, takeWordsAhead } from '@velmora/core/web/write-ahead';
import type { KeyHook } from '@velmora/editor/content-editor/editor-keys';
import { createTitleKeys, type TitleBox } from '@velmora/editor/content-editor/title-keys';
import { prependWords } from '@velmora/editor/content-editor/title-merge';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useLayoutEffect, useState, type KeyboardEvent, type RefObject } from 'react';

export interface TitleEditorKeysOptions {
  /** Null while no title input is on the screen. The keys then do nothing. */
  titleInput: RefObject<TitleBox | null>;
  editor: Editor | null;
  /** Whether there is a body below the title. Its editor may still be loading. */
  hasBody: boolean;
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

  const { editor } = options;
  useEffect(() => {
    const title = latest().titleInput.current;
    if (editor && title) takeWordsAhead(title, (words, caret) => prependWords(editor, words, caret));
  }, [editor, latest]);
  useEffect(() => stopWritingAheadIfTitleIsGone);

  const [keys] = useState((): TitleEditorKeys => {
    const { onTitleEnter, onTitleArrowDown, onHostKeydown } = createTitleKeys({
      input: () => latest().titleInput.current,
      editor: () => latest().editor,
      hasBody: () => latest().hasBody,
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
