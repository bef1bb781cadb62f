import type { Timers } from '@velmora/core/time/timers';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';

/**
 * After a conversation opens, pictures and fonts still change the layout, so the scroll is repeated after these times.
 */
export const LATER_SCROLLS_MS = [50, 150, 300];

/** Within this many pixels of the end, the person counts as being at the bottom. */
export const AT_BOTTOM_THRESHOLD = 40;

/** A smooth scroll over more screens than this would pass messages that are not laid out, and miss its target. */
const MOST_SCREENS_TO_GLIDE = 2;

export type MessageScroll = ReturnType<typeof createMessageScroll>;

/** Scrolls the message list, and knows whether it follows new messages at the end. */
export function createMessageScroll(timers: Pick<Timers, 'after'>) {
  let container: HTMLElement | null = null;
  let follows = true;
  let lastTop = 0;
  let lastMessage: Element | null = null;
  let laterScrolls: (() => void)[] = [];

  const isAtBottom = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) =>
    scrollHeight - scrollTop - clientHeight <= AT_BOTTOM_THRESHOLD;

  function handleScroll() {
    // A list in a hidden panel has no height, and would count as being at its bottom.
    if (!container?.clientHeight) return;
    // The scroll event comes a frame late, when a streaming reply may have grown by more than the threshold. So the
    // list only stops following when it was scrolled up. The position also changes when messages get their real
    // heights, but then the message that was the last one is still in view.
    const top = container.scrollTop;
    if (top !== lastTop)
      follows = isAtBottom(container) || (follows && (top > lastTop || endsInView(container, lastMessage)));
    lastTop = top;
  }

  function forceScrollToBottom() {
    if (!container) return;
    container.scrollTop = container.scrollHeight;
    lastTop = container.scrollTop;
    lastMessage = container.querySelector('[data-row-id]:last-child');
    follows = true;
  }

  function scrollToBottom() {
    // The person may have scrolled in this frame.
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

    /** Scrolls to the bottom of a conversation that has just opened. */
    open: () => nowAndLater(forceScrollToBottom),

    /** Returns whether the message is rendered. */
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

    /** Starts watching the element. Returns the function that stops it. */
    attach(element: HTMLElement): () => void {
      container = element;
      forceScrollToBottom();

      // An unfolded line is read from its start, so the list must not scroll to its end.
      let isUnfolding = false;
      const onClick = ({ target }: Event) => {
        // After a press, no repeated scroll may move the list, because the person has found what they wanted. The
        // position is saved now, because the press may hide the list.
        cancelLaterScrolls();
        handleScroll();
        isUnfolding =
          target instanceof Element && target.closest('[data-fold][aria-expanded=false]') !== null;
      };
      // The end also moves when a reply streams, a picture loads or the send box grows.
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

function endsInView(container: HTMLElement, message: Element | null): boolean {
  if (!message?.isConnected) return false;
  const { bottom } = message.getBoundingClientRect();
  return bottom <= container.getBoundingClientRect().bottom + AT_BOTTOM_THRESHOLD;
}

function distanceToMiddle(container: HTMLElement, id: string): number | null {
  const message = container.querySelector(`[data-message-id="${CSS.escape(id)}"]`)?.getBoundingClientRect();
  if (!message) return null;
  const view = container.getBoundingClientRect();
  return message.top + message.height / 2 - (view.top + view.height / 2);
}
