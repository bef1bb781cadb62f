import { type RefCallback, useCallback, useState } from 'react';

/**
 * Whether the end of a text was in view, for a text by which the person decides. Null until that is known. `end` goes
 * on an element after the text. Another `text` begins unread.
 */
export function useReadToTheEnd(text: string): { end: RefCallback<HTMLElement>; wasRead: boolean | null } {
  const [seen, setSeen] = useState<{ text: string; wasRead: boolean } | null>(null);
  const end = useCallback(
    (mark: HTMLElement | null) => {
      if (!mark) return undefined;
      const observer = new IntersectionObserver((entries) => {
        const wasRead = entries.some(({ isIntersecting }) => isIntersecting);
        setSeen({ text, wasRead });
        if (wasRead) observer.disconnect();
      });
      observer.observe(mark);
      return () => observer.disconnect();
    },
    [text],
  );
  return { end, wasRead: seen?.text === text ? seen.wasRead : null };
}
