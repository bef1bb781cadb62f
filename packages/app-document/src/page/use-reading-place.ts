import type { Holder } from '@velmora/hooks/shared/hold-value';
import { useLayoutEffect, useRef } from 'react';

/**
 * The block at the top of the main area. It identifies the scroll position even if pictures above it have no height
 * yet.
 */
export interface ReadingPlace {
  pageId: string;
  block: number;
  /** The distance between the top of the main area and the block, in pixels. */
  offset: number;
}

/**
 * A page opens at its top. But if it is only mounted again, for example after a lost connection, it keeps its scroll
 * position. `kept` must belong to a component that stays mounted.
 */
export function useReadingPlace(
  kept: Holder<ReadingPlace | null>,
  { pageId, bodyLoaded }: { pageId: string; bodyLoaded: boolean },
) {
  const pageRef = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const page = pageRef.current;
    if (kept.read()?.pageId !== pageId) {
      kept.set(null);
      page?.parentElement?.scrollTo(0, 0);
    }
    return () => {
      if (page) kept.set(kept.read() ?? placeIn(page, pageId));
    };
  }, [kept, pageId]);

  useLayoutEffect(() => {
    const page = pageRef.current;
    const place = kept.read();
    if (!bodyLoaded || !place || !page?.parentElement) return;
    kept.set(null);
    const block = blocksOf(page)[place.block];
    if (block) page.parentElement.scrollBy(0, topIn(page, block) - place.offset);
  }, [bodyLoaded, kept]);

  return pageRef;
}

const blocksOf = (page: Element) => [...(page.querySelector('.tiptap')?.children ?? [])];

/** The main area scrolls, and it stays when the page is unmounted. */
const topIn = (page: Element, block: Element) =>
  block.getBoundingClientRect().top - page.parentElement!.getBoundingClientRect().top;

function placeIn(page: Element, pageId: string): ReadingPlace | null {
  if (!page.parentElement?.scrollTop) return null;
  const blocks = blocksOf(page);
  const block = blocks.findIndex((each) => topIn(page, each) >= 0);
  return block < 0 ? null : { pageId, block, offset: topIn(page, blocks[block]!) };
}
