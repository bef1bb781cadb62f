import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { useCallback, useEffect, useLayoutEffect, useState } from 'react';
import { createMessageScroll } from './message-scroll';

export const HIGHLIGHT_MS = 2000;

export interface MessageScrollOptions {
  /** Not given in a thread and on the draft of an AI conversation. */
  conversationId?: string | null;
  timers?: Pick<Timers, 'after'>;
}

export interface ScrollToMessageOptions {
  /** True if the conversation opens at a certain message, so that the list must not scroll to the bottom. */
  opening?: boolean;
}

/** The scrolling of a message list. It follows new messages only while the person is at the bottom. */
export function useMessageScroll({ conversationId, timers = systemTimers }: MessageScrollOptions = {}) {
  const [scroll] = useState(() => createMessageScroll(timers));
  const [container, setContainer] = useState<HTMLElement | null>(null);
  // This is an object, so that scrolling to the same message again restarts its highlight.
  const [highlight, setHighlight] = useState<{ id: string } | null>(null);

  useLayoutEffect(() => (container ? scroll.attach(container) : undefined), [scroll, container]);
  useLayoutEffect(() => {
    if (container && conversationId) scroll.open();
  }, [scroll, container, conversationId]);
  useEffect(
    () => (highlight ? timers.after(HIGHLIGHT_MS, () => setHighlight(null)) : undefined),
    [timers, highlight],
  );

  const scrollToMessage = useCallback(
    (id: string, { opening = false }: ScrollToMessageOptions = {}) => {
      if (scroll.scrollToMessage(id, opening)) setHighlight({ id });
    },
    [scroll],
  );

  return {
    setContainer,
    handleScroll: scroll.handleScroll,
    highlightedId: highlight?.id ?? null,
    scrollToMessage,
    scrollToBottom: scroll.scrollToBottom,
    forceScrollToBottom: scroll.forceScrollToBottom,
  };
}
