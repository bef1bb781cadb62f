import type { TitleEditorKeys } from '@velmora/app-shared/editor/use-title-editor-keys';
import { cn } from '@velmora/core/look/cn';
import type { PageMode } from '@velmora/core/document/page-mode';
import { shownPageTitle } from '@velmora/core/document/page-title';
import { isComposingChange } from '@velmora/core/web/keyboard/is-composing-change';
import type { PageTitleStore } from '@velmora/hooks/document/title/page-title-store';
import { type RefObject, useEffect, useLayoutEffect } from 'react';
import { useStore } from 'zustand';

/** As wide as the gutter of the body, so that the title stands above the body's words. */
export const GUTTER_PADDING = 'pl-12';

/** The heading and the box share it, so that the body does not move at a switch of the mode. */
const TITLE_CLASS = cn('mb-4 block min-h-10 w-full text-3xl/10 font-bold', GUTTER_PADDING);

interface TitleInputProps {
  pageTitle: PageTitleStore;
  keys: TitleEditorKeys;
  inputRef: RefObject<HTMLInputElement | null>;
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
    if (!autofocus) return;
    inputRef.current?.focus();
    onFocused();
  }, [autofocus, inputRef, onFocused]);

  return mode === 'edit' ? <TitleInput {...box} /> : <h1 className={TITLE_CLASS}>{shownPageTitle(title)}</h1>;
}

function TitleInput({ pageTitle, keys, inputRef }: TitleInputProps) {
  const draft = useStore(pageTitle, (state) => state.draft);
  const { edited, composing, dropComposition, left } = pageTitle.getState();
  // A box that is taken away in the middle of a composition never reports its end.
  useLayoutEffect(() => dropComposition, [dropComposition]);

  return (
    <input
      ref={inputRef}
      aria-label="頁面標題"
      value={draft}
      className={cn(TITLE_CLASS, 'bg-transparent outline-none')}
      onChange={(event) => (isComposingChange(event) ? composing : edited)(event.target.value)}
      onCompositionEnd={(event) => edited(event.currentTarget.value)}
      onBlur={({ currentTarget }) => {
        // If only the window has lost the focus, the person may come back with a new title.
        if (document.activeElement !== currentTarget) left();
      }}
      onKeyDown={(event) => {
        if (event.key === 'Enter') keys.onTitleEnter(event);
        if (event.key === 'ArrowDown') keys.onTitleArrowDown(event);
      }}
    />
  );
}
