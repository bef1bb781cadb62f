import { cn } from '@velmora/core/look/cn';
import { useThread } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';
import { usePresence } from '@velmora/ui/use-presence';
import { useLayoutEffect, useRef, useState } from 'react';
import { ThreadPanelContent, type Thread } from './thread-panel-content';

export const THREAD_PANEL_LEAVE_MS = 300;

const PANEL_CLASS =
  'flex min-w-0 flex-1 overflow-hidden border-l border-line transition-[width,opacity] duration-300 ease-out lg:flex-none';

/** 回覆串: beside the conversation on a wide screen, and in its place on a narrow one. */
export function ThreadPanel() {
  const parent = useThread((state) => (state.open ? state.parent : null));
  const replies = useThread((state) => state.replies);
  const isShown = parent !== null;
  const isPresent = usePresence(isShown, prefersReducedMotion() ? 0 : THREAD_PANEL_LEAVE_MS);

  // The focus goes back to the button that opened the thread, if the panel still has it.
  const panel = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (!isShown) return;
    const shown = panel.current;
    const opener = document.activeElement;
    return () => {
      if (opener instanceof HTMLElement && shown?.contains(document.activeElement)) opener.focus();
    };
  }, [isShown]);

  // The store empties as the thread closes, so the panel leaves with what it drew last.
  const [thread, setThread] = useState<Thread | null>(null);
  if (isShown && (parent !== thread?.parent || replies !== thread.replies)) setThread({ parent, replies });

  if (!isPresent || !thread) return null;
  return (
    <TooltipBox>
      <section
        ref={panel}
        aria-label="回覆串"
        data-thread-of={thread.parent.id}
        // Another conversation may be open by now, and nothing of this thread may be sent there.
        inert={!isShown}
        className={cn(
          PANEL_CLASS,
          isShown ? 'lg:w-96 starting:opacity-0 lg:starting:w-0' : 'opacity-0 lg:w-0',
        )}
      >
        {/* It keeps its full width while the panel slides, so that no line wraps anew on the way. */}
        <div className="flex w-full shrink-0 flex-col lg:w-[calc(24rem-1px)]">
          <ThreadPanelContent thread={thread} />
        </div>
      </section>
    </TooltipBox>
  );
}
