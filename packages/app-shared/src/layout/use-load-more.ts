import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useEffect, useState, type RefCallback } from 'react';

export interface LoadMoreOptions {
  /** The distance from the view at which the marker counts as reached, such as "200px 0px". */
  rootMargin: string;
  onReach: () => void;
  /**
   * Must change with each batch that was added, like the number of rows. An observer only reports changes, so a new one
   * is created each time. Otherwise a marker that stays in view would load nothing more, and a tall window would stay
   * half empty.
   */
  batchKey?: unknown;
  /**
   * Finds the element that scrolls the list. Without it, the margin is cut off by any element around the list that
   * clips it.
   */
  scrollBox?: (mark: Element) => Element | null;
}

/** Calls `onReach` when the marker at the end of a list comes into view. Returns the marker's `ref`. */
export function useLoadMore({
  rootMargin,
  onReach,
  batchKey,
  scrollBox,
}: LoadMoreOptions): RefCallback<Element> {
  const latestOnReach = useLatest(onReach);
  const [mark, setMark] = useState<Element | null>(null);

  useEffect(() => {
    if (!mark || typeof IntersectionObserver === 'undefined') return;
    const observer = new IntersectionObserver(
      (entries) => {
        // On a busy page, several changes are reported at once, with the newest last.
        if (entries.at(-1)?.isIntersecting) latestOnReach.read()();
      },
      // `scrollMargin` is for a list that scrolls in an element of its own, where `rootMargin` has no effect.
      { root: scrollBox?.(mark), rootMargin, scrollMargin: rootMargin },
    );
    observer.observe(mark);
    return () => observer.disconnect();
  }, [mark, rootMargin, batchKey, scrollBox, latestOnReach]);

  return setMark;
}
