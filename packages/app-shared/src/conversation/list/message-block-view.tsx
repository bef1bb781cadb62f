import type { Message } from '@velmora/core/conversation/message';
import type { MessageBlock } from '@velmora/core/conversation/screen/message-blocks';
import { memo, startTransition, useEffect, useLayoutEffect, useRef, useState, type ReactNode } from 'react';
import type { DrawBacklog } from './draw-backlog';

/** Stands in for a message's height until it has been laid out once. */
const GUESSED_MESSAGE_HEIGHT = 64;

export interface MessageBlockViewProps {
  block: MessageBlock;
  drawRow: (message: Message, index: number) => ReactNode;
  /** It must be drawn and laid out now, wherever the list is scrolled to. */
  isNeeded: boolean;
  backlog: DrawBacklog;
}

/**
 * One block of a message list. Only the blocks near the view cost anything:
 *
 *     far, not drawn yet   an empty box of a guessed height, filled when the page is idle
 *     far, drawn           in the page for the Find Bar, but not laid out; redrawn only when its messages change
 *     near, or needed      laid out, and kept up to date with everything that the list is handed
 */
export function MessageBlockView({ block, drawRow, isNeeded, backlog }: MessageBlockViewProps) {
  const box = useRef<HTMLDivElement>(null);
  const [isNear, setNear] = useState(false);
  const [isDrawn, setDrawn] = useState(isNeeded);
  const isLive = isNeeded || isNear;
  if (isLive && !isDrawn) setDrawn(true);

  useLayoutEffect(() => {
    const element = box.current!;
    const onChange = (event: Event) => {
      if (event.target === element) setNear(!(event as ContentVisibilityAutoStateChangeEvent).skipped);
    };
    element.addEventListener('contentvisibilityautostatechange', onChange);
    return () => element.removeEventListener('contentvisibilityautostatechange', onChange);
  }, []);

  useEffect(() => {
    // As a transition, so that a key press never waits for it.
    return isDrawn ? undefined : backlog.add(block.start, () => startTransition(() => setDrawn(true)));
  }, [backlog, block.start, isDrawn]);

  const guessedHeight = block.messages.length * GUESSED_MESSAGE_HEIGHT;
  return (
    <div
      ref={box}
      // `content-visibility` clips, and a toolbar or a highlight reaches out of its block.
      className="flow-root [overflow-clip-margin:1.5rem]"
      style={{
        contentVisibility: isNeeded ? undefined : 'auto',
        containIntrinsicHeight: `auto ${guessedHeight}px`,
        height: isDrawn ? undefined : guessedHeight,
      }}
    >
      {isDrawn && <BlockRows block={block} drawRow={drawRow} isLive={isLive} />}
    </div>
  );
}

const BlockRows = memo(
  function BlockRows({ block, drawRow }: Pick<MessageBlockViewProps, 'block' | 'drawRow'> & { isLive: boolean }) {
    return block.messages.map((message, place) => drawRow(message, block.start + place));
  },
  (old, next) => old.block === next.block && (!next.isLive || old.drawRow === next.drawRow),
);
