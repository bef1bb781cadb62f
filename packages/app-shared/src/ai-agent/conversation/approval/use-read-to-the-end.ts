import { type RefCallback, useCallback, useState } from 'react';

/**
 * Whether the end of a text was in view, for a text by which the person decides. `end` goes on an element after the
 * text. Another `text` begins unread.
 */
export function useReadToTheEnd(text: string): { end: RefCallback<HTMLElement>; wasRead: boolean } {
  const [readText, setReadText] = useState<string | null>(null);
  const end = useCallback(
    (mark: HTMLElement | null) => {
      if (!mark) return undefined;
      const observer = new IntersectionObserver((entries) => {
        if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
        setReadText(text);
        observer.disconnect();
      });
      observer.observe(mark);
      return () => observer.disconnect();
    },
    [text],
  );
  return { end, wasRead: readText === text };
}
