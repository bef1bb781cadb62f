import { characterBoxOf } from '@velmora/core/web/character-box-of';
import type { TitleEditorKeys } from '@velmora/app-shared/editor/use-title-editor-keys';
import { cn } from '@velmora/core/look/cn';
import type { PageMode } from '@velmora/core/document/page-mode';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { writeIn } from '@velmora/core/web/first-box';
import { isComposingChange } from '@velmora/core/web/keyboard/is-composing-change';
import { pasteInstead } from '@velmora/core/web/keyboard/write-as-typed';
import type { PageTitleStore } from '@velmora/hooks/document/title/page-title-store';
import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';

/** The width of the body's left margin, so that the title is aligned with the body's text. */
export const GUTTER_PADDING = 'pl-12';

/** The heading and the input have the same style, so that the body does not move when the mode changes. */
const TITLE_CLASS = cn('mb-4 block min-h-10 w-full text-3xl/10 font-bold', GUTTER_PADDING);

interface TitleInputProps {
  /** True while the connection is lost. The input stays, so that it keeps its caret. */
  readOnly: boolean;
  pageTitle: PageTitleStore;
  keys: TitleEditorKeys;
  inputRef: RefObject<HTMLTextAreaElement | null>;
}

export interface PageTitleBoxProps extends TitleInputProps {
  mode: PageMode;
  title: string;
  autofocus: boolean;
  onFocused(): void;
}

export function PageTitleBox({ mode, title, autofocus, onFocused, ...box }: PageTitleBoxProps) {
  const { inputRef } = box;
  useEffect(() => {
    if (!autofocus || !inputRef.current) return;
    writeIn(inputRef.current);
    onFocused();
  }, [autofocus, inputRef, onFocused]);

  return mode === 'edit' ? <TitleInput {...box} /> : <h1 className={TITLE_CLASS}>{shownPageTitle(title)}</h1>;
}

function TitleInput({ readOnly, pageTitle, keys, inputRef }: TitleInputProps) {
  const draft = useStore(pageTitle, (state) => state.draft);
  const { edited, composing, dropComposition, left } = pageTitle.getState();
  // If an input is removed during a composition, its end is never reported.
  useLayoutEffect(() => dropComposition, [dropComposition]);

  return (
    // This is a text area, because only that wraps a long title as the heading does.
    <textarea
      ref={inputRef}
      rows={1}
      data-one-line=""
      aria-label="頁面標題"
      value={draft}
      readOnly={readOnly}
      className={cn(
        TITLE_CLASS,
        'field-sizing-content resize-none overflow-hidden bg-transparent outline-none',
      )}
      onPaste={(event) => {
        const words = event.clipboardData.getData('text/plain');
        if (!/[\r\n]/.test(words)) return;
        event.preventDefault();
        pasteInstead(event.currentTarget, inOneLine(words.trim()));
      }}
      // A drop or a dictation can also insert several lines.
      onChange={(event) =>
        isComposingChange(event) ? composing(event.target.value) : edited(inOneLine(event.target.value))
      }
      onCompositionEnd={(event) => edited(inOneLine(event.currentTarget.value))}
      onBlur={({ currentTarget }) => {
        // If only the window has lost the focus, the person may return and type more.
        if (document.activeElement !== currentTarget) left();
      }}
      onKeyDown={(event) => {
        if (event.key === 'Enter') keys.onTitleEnter(event);
        if (event.key === 'ArrowDown' && isOnLastLine(event.currentTarget)) keys.onTitleArrowDown(event);
      }}
    />
  );
}

const inOneLine = (words: string) => words.replace(/\s*[\r\n]+\s*/g, ' ');

const isOnLastLine = (box: HTMLTextAreaElement) =>
  characterBoxOf(box, box.selectionEnd).top === characterBoxOf(box, box.value.length).top;
