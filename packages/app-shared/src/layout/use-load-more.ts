import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState, type RefCallback } from 'react';

export interface LoadMoreOptions {
  /** How far from the view the mark already counts as reached, such as "200px 0px". */
  rootMargin: string;
  onReach: () => void;
  /**
   * Changes with each batch that landed, such as the number of rows. The observer reports only changes, so it is made
   * anew each time: a mark that stays in view would otherwise load nothing more, and a tall window stay half empty.
   */
  landed?: unknown;
  /** Finds the box that scrolls the list. Without it the margin ends where a box around the list clips it. */
  scrollBox?: (mark: Element) => Element | null;
}

/** Tells when the mark at a list's end comes into view. Returns the mark's `ref`. */
export function useLoadMore({
  rootMargin,
  onReach,
  landed,
  scrollBox,
}: LoadMoreOptions): RefCallback<Element> {
  const latestOnReach = useLatest(onReach);
  const [mark, setMark] = useState<Element | null>(null);

  useEffect(() => {
    if (!mark || typeof IntersectionObserver === 'undefined') return;
    const observer = new IntersectionObserver(
      (entries) => {
        // A busy page is told of several changes at once, the newest last.
        if (entries.at(-1)?.isIntersecting) latestOnReach.read()();
      },
      // `scrollMargin` is for a list that scrolls in a box of its own, where `rootMargin` has no effect.
      { root: scrollBox?.(mark), rootMargin, scrollMargin: rootMargin },
    );
    observer.observe(mark);
    return () => observer.disconnect();
  }, [mark, rootMargin, landed, scrollBox, latestOnReach]);

  return setMark;
}
