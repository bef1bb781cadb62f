import { keepFocusInText } from '@velmora/app-shared/editor/keep-focus';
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

/** The 回覆串 panel. It is beside the conversation on a wide screen, and replaces it on a narrow one. */
export function ThreadPanel() {
  const parent = useThread((state) => (state.open ? state.parent : null));
  const replies = useThread((state) => state.replies);
  const isShown = parent !== null;
  const isPresent = usePresence(isShown, prefersReducedMotion() ? 0 : THREAD_PANEL_LEAVE_MS);

  // If the panel has the focus when it closes, the button that opened the thread gets it back.
  const panel = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    if (!isShown) return;
    const shown = panel.current;
    const opener = document.activeElement;
    return () => {
      if (opener instanceof HTMLElement && shown?.contains(document.activeElement)) opener.focus();
    };
  }, [isShown]);

  // The store is cleared when the thread closes, so the panel keeps showing its last content while it slides out.
  const [thread, setThread] = useState<Thread | null>(null);
  if (isShown && (parent !== thread?.parent || replies !== thread.replies)) setThread({ parent, replies });

  if (!isPresent || !thread) return null;
  return (
    <TooltipBox>
      <section
        ref={panel}
        aria-label="回覆串"
        data-thread-of={thread.parent.id}
        onMouseDown={keepFocusInText}
        // Another conversation may already be open, and nothing from this thread may be sent there.
        inert={!isShown}
        className={cn(
          PANEL_CLASS,
          isShown ? 'lg:w-96 starting:opacity-0 lg:starting:w-0' : 'opacity-0 lg:w-0',
        )}
      >
        {/* It keeps its full width while the panel slides, so that no text wraps differently. */}
        <div className="flex w-full shrink-0 flex-col lg:w-[calc(24rem-1px)]">
          <ThreadPanelContent thread={thread} />
        </div>
      </section>
    </TooltipBox>
  );
}
