import { type RefCallback, useCallback, useState } from 'react';

/**
 * Whether the start and the end of a text were in view, for a text by which the person decides. Null until that is known.
 * `whole` goes on an element whose first and last child are marks before and after the text: a chat that is scrolled to its
 * end may show only the end. Another `text` begins unread.
 */
export function useReadToTheEnd(text: string): {
  whole: RefCallback<HTMLElement>;
  wasRead: boolean | null;
} {
  const [seen, setSeen] = useState<{ text: string; wasRead: boolean } | null>(null);
  const whole = useCallback(
    (element: HTMLElement | null) => {
      if (!element) return undefined;
      const unseen = new Set<Element>([element.firstElementChild!, element.lastElementChild!]);
      const observer = new IntersectionObserver((entries) => {
        for (const { isIntersecting, target } of entries) if (isIntersecting) unseen.delete(target);
        const wasRead = unseen.size === 0;
        setSeen({ text, wasRead });
        if (wasRead) observer.disconnect();
      });
      for (const mark of unseen) observer.observe(mark);
      return () => observer.disconnect();
    },
    [text],
  );
  return { whole, wasRead: seen?.text === text ? seen.wasRead : null };
}
