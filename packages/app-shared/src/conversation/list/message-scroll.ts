import type { Timers } from '@velmora/core/time/timers';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';

/** Pictures and fonts change the layout for a moment after a conversation opens, so a scroll is made again. */
export const LATER_SCROLLS_MS = [50, 150, 300];

/** Within this many pixels of the end, the person counts as being at the bottom. */
export const AT_BOTTOM_THRESHOLD = 40;

/** A smooth scroll over more screens than this would pass messages that are not laid out, and miss its goal. */
const MOST_SCREENS_TO_GLIDE = 2;

export type MessageScroll = ReturnType<typeof createMessageScroll>;

/** Moves the scrolling element of a message list, and knows whether the list follows its end. */
export function createMessageScroll(timers: Pick<Timers, 'after'>) {
  let container: HTMLElement | null = null;
  let follows = true;
  let lastTop = 0;
  let laterScrolls: (() => void)[] = [];

  const isAtBottom = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
    scrollHeight - scrollTop - clientHeight <= AT_BOTTOM_THRESHOLD;

  function handleScroll() {
    // A list that a panel hides has no size, and would count as being at its bottom.
    if (!container?.clientHeight) return;
    // A scroll event comes a frame late, when a streaming reply may have grown past the threshold. So only a move
    // upwards ends the following.
    const top = container.scrollTop;
    if (top !== lastTop) follows = isAtBottom(container) || (follows && top > lastTop);
    lastTop = top;
  }

  function forceScrollToBottom() {
    if (!container) return;
    container.scrollTop = container.scrollHeight;
    lastTop = container.scrollTop;
    follows = true;
  }

  function scrollToBottom() {
    // The person may have scrolled in this very frame.
    handleScroll();
    if (follows) forceScrollToBottom();
  }

  function cancelLaterScrolls() {
    for (const cancel of laterScrolls) cancel();
    laterScrolls = [];
  }

  function nowAndLater(scroll: () => void) {
    cancelLaterScrolls();
    scroll();
    laterScrolls = LATER_SCROLLS_MS.map((delay) => timers.after(delay, scroll));
  }

  function centre(id: string, behavior: ScrollBehavior) {
    const distance = container && distanceToMiddle(container, id);
    if (!container || distance === null) return;
    container.scrollBy({ top: distance, behavior });
    follows = behavior === 'instant' && isAtBottom(container);
    lastTop = container.scrollTop;
  }

  return {
    handleScroll,
    scrollToBottom,
    forceScrollToBottom,

    /** Goes to the bottom of a conversation that has just opened. */
    open: () => nowAndLater(forceScrollToBottom),

    /** Returns whether the message is drawn. */
    scrollToMessage(id: string, opening: boolean): boolean {
      const distance = container && distanceToMiddle(container, id);
      if (!container || distance === null) return false;
      const staysAtBottom = distance >= 0 && isAtBottom(container);
      const isFar = Math.abs(distance) > container.clientHeight * MOST_SCREENS_TO_GLIDE;
      if (opening || isFar || staysAtBottom || prefersReducedMotion()) {
        nowAndLater(() => centre(id, 'instant'));
      } else {
        cancelLaterScrolls();
        centre(id, 'smooth');
      }
      return true;
    },

    /** Takes charge of an element until the returned function is called. */
    attach(element: HTMLElement): () => void {
      container = element;
      forceScrollToBottom();

      // What the person unfolds is read from its first line on, so the list must not scroll to its end then.
      let isUnfolding = false;
      const onClick = ({ target }: Event) => {
        // A press means that the person has found their place, so no later scroll may move it. The place is noted now,
        // since the press may hide the list.
        cancelLaterScrolls();
        handleScroll();
        isUnfolding =
          target instanceof Element && target.closest('[data-fold][aria-expanded=false]') !== null;
      };
      // The end also moves when a reply streams, a picture loads, or the send box grows.
      const sizes = new ResizeObserver(() => {
        if (isUnfolding) follows = isAtBottom(element);
        else scrollToBottom();
        isUnfolding = false;
      });
      for (const watched of [element, ...element.children]) sizes.observe(watched);
      element.addEventListener('click', onClick, true);

      return () => {
        element.removeEventListener('click', onClick, true);
        sizes.disconnect();
        cancelLaterScrolls();
        container = null;
      };
    },
  };
}

function distanceToMiddle(container: HTMLElement, id: string): number | null {
  const message = container.querySelector(`[data-message-id="${CSS.escape(id)}"]`)?.getBoundingClientRect();
  if (!message) return null;
  const view = container.getBoundingClientRect();
  return message.top + message.height / 2 - (view.top + view.height / 2);
}
