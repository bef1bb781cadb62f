import { systemTimers } from '@velmora/core/time/timers';
import { type RefCallback, useCallback, useState } from 'react';

/** The least time in which a person can read a question. */
const UNREAD_MS = 800;

/**
 * Tells whether the person has seen both the start and the end of a text by which they decide. Null until there was
 * time to read it, because an earlier press may have been meant for something else. `whole` is the ref of the element
 * around the text. Its first and last child must mark the start and the end. When `text` changes, it counts as unread.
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
