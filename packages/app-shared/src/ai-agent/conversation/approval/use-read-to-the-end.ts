import { systemTimers } from '@velmora/core/time/timers';
import { type RefCallback, useCallback, useState } from 'react';

/** The least time in which a person can read a question. */
const UNREAD_MS = 800;

/**
 * Whether the start and the end of a text were in view, for a text by which the person decides. Null until that is known,
 * and until the text could have been read: a question may have come under a hand that was on its way to another one.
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
      let isReadable = false;
      const tell = () => isReadable && setSeen({ text, wasRead: unseen.size === 0 });
      const observer = new IntersectionObserver((entries) => {
        for (const { isIntersecting, target } of entries) if (isIntersecting) unseen.delete(target);
        if (unseen.size === 0) observer.disconnect();
        tell();
      });
      for (const mark of unseen) observer.observe(mark);
      const cancelTimer = systemTimers.after(UNREAD_MS, () => {
        isReadable = true;
        tell();
      });
      return () => {
        cancelTimer();
        observer.disconnect();
      };
    },
    [text],
  );
  return { whole, wasRead: seen?.text === text ? seen.wasRead : null };
}
