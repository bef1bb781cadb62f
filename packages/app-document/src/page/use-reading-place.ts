import type { Editor } from '@tiptap/core';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { atPress, lastAct } from '@velmora/core/web/press/at-press';
import { isWritingAhead, stopWritingAhead, takeWordsAhead, writeAhead } from '@velmora/core/web/write-ahead';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useNavigationType } from 'react-router';

interface Place {
  /**
   * The block at the top of the main area. It identifies the scroll position even if pictures above it have no height
   * yet. -1 if the page is not scrolled.
   */
  block: number;
  /** The distance between the top of the main area and the block, in pixels. */
  offset: number;
  /** Where the person was writing, and the words of that line. */
  caret: { at: number; words: string } | null;
}

/** The places in the pages that were open in this window. The last one belongs to the page that was left last. */
export type ReadingPlaces = Map<string, Place>;

export interface ReadingPlaceOptions {
  pageId: string;
  /** False while the page is only read, as after a step back from another app. */
  isEditable: boolean;
  bodyLoaded: boolean;
  editor(): Editor | null;
}

/**
 * A page opens at its top. But after a step back or forward, and if it is only mounted again, for example after a lost
 * connection, it keeps its scroll position and its caret. If only the body is opened again, `keepPlace` must be called
 * before. What the person types until the body has loaded is inserted at the caret.
 */
export function useReadingPlace(
  kept: ReadingPlaces,
  { pageId, isEditable, bodyLoaded, editor }: ReadingPlaceOptions,
) {
  const pageRef = useRef<HTMLDivElement>(null);
  const awaited = useRef<{ place: Place; press: ReturnType<typeof atPress> } | null>(null);
  const opened = useLatest({ isEditable, isStep: useNavigationType() === 'POP' });

  useLayoutEffect(() => {
    const page = pageRef.current;
    const place = kept.get(pageId);
    const isSamePage = [...kept.keys()].at(-1) === pageId;
    awaited.current = place && (isSamePage || opened.read().isStep) ? { place, press: atPress() } : null;
    if (!isSamePage) page?.parentElement?.scrollTo(0, 0);
    if (awaited.current?.place.caret && opened.read().isEditable && mayTakeFocus()) writeAhead();
    return () => {
      if (!page) return;
      const left = awaited.current?.place ?? placeIn(page, editor());
      kept.delete(pageId);
      kept.set(pageId, left);
    };
  }, [kept, pageId, opened, editor]);

  useEffect(() => {
    const page = pageRef.current;
    if (!bodyLoaded || !awaited.current || !page?.parentElement) return;
    const { place, press } = awaited.current;
    awaited.current = null;
    const block = blocksOf(page)[place.block];
    page.parentElement.scrollBy(0, block ? topIn(page, block) - place.offset : 0);
    const isBack = mayTakeFocus() && press.ifStillWaiting(() => putCaretBack(editor(), place.caret));
    if (!isBack && isWritingAhead()) stopWritingAhead();
    if (isBack && !takeWordsAhead(null, (words) => write(editor()!, words))) editor()!.view.focus();
  }, [bodyLoaded, editor]);

  const keepPlace = useCallback(() => {
    if (pageRef.current) awaited.current ??= { place: placeIn(pageRef.current, editor()), press: atPress() };
    if (editor()?.isFocused && awaited.current?.place.caret) writeAhead();
  }, [editor]);
  return { pageRef, keepPlace };
}

/** If the person has pressed Enter on 上一頁, the focus stays there. Otherwise, another Enter would change the page. */
const mayTakeFocus = () => !lastAct().isKey || !focusIsHeld() || isWritingAhead();

const blocksOf = (page: Element) => [...(page.querySelector('.tiptap')?.children ?? [])];

/** Returns how far the block is below the top of the main area, which is the parent of the page. */
const topIn = (page: Element, block: Element) =>
  block.getBoundingClientRect().top - page.parentElement!.getBoundingClientRect().top;

function placeIn(page: Element, editor: Editor | null): Place {
  const blocks = page.parentElement?.scrollTop ? blocksOf(page) : [];
  const block = blocks.findIndex((each) => topIn(page, each) >= 0);
  const offset = block < 0 ? 0 : topIn(page, blocks[block]!);
  const { head, $head } = editor?.state.selection ?? {};
  const isWriting = editor?.isEditable && head !== undefined && head > 1;
  return { block, offset, caret: isWriting ? { at: head, words: $head!.parent.textContent } : null };
}

/** Returns whether the caret is there again. */
function putCaretBack(editor: Editor | null, caret: Place['caret']): boolean {
  if (!editor?.isEditable || !caret || caret.at > editor.state.doc.content.size) return false;
  // Other people may have changed the page meanwhile.
  if (editor.state.doc.resolve(caret.at).parent.textContent !== caret.words) return false;
  editor.commands.setTextSelection(caret.at);
  return true;
}

function write(editor: Editor, words: string): void {
  editor.view.focus();
  for (const [index, line] of words.split('\n').entries()) {
    if (index > 0) editor.commands.enter();
    editor.view.dispatch(editor.state.tr.insertText(line));
  }
}
