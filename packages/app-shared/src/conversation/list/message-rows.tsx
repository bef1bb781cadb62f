import type { Message } from '@velmora/core/conversation/message';
import { listBlocksOf, type ListBlock } from '@velmora/core/conversation/screen/list-blocks';
import { useState, type ReactNode } from 'react';
import { createDrawBacklog } from './draw-backlog';
import { LazyBlock } from './lazy-block';
import { createNearnessWatch } from './nearness-watch';

const MESSAGES_IN_A_BLOCK = 30;

/**
 * After each layout the browser checks the distance of every watched block from the view. Blocks in a distant section
 * are not watched.
 */
const BLOCKS_IN_A_SECTION = 16;

/** This is more than a screen, so that a block gets its real height before it is seen and nothing jumps. */
const NEAR_BLOCK_PX = 1500;

/**
 * This is more than `NEAR_BLOCK_PX`, because the blocks of a section are only watched once the section itself is near.
 */
const NEAR_SECTION_PX = 4500;

/** Used as a message's height until it has been laid out once. */
const GUESSED_MESSAGE_HEIGHT = 64;

export interface MessageRowsProps {
  messages: readonly Message[];
  drawRow: (message: Message, index: number) => ReactNode;
  /** The index of the message that must be rendered and laid out now, or -1. */
  targetIndex: number;
}

/**
 * Renders a long list of messages at about the cost of those in view. The messages are grouped in blocks, and the
 * blocks in sections.
 */
export function MessageRows({ messages, drawRow, targetIndex }: MessageRowsProps) {
  const blocks = useBlocks(messages, MESSAGES_IN_A_BLOCK);
  const sections = useBlocks(blocks, BLOCKS_IN_A_SECTION);
  const [backlog] = useState(createDrawBacklog);
  const [nearBlocks] = useState(() => createNearnessWatch(NEAR_BLOCK_PX));
  const [nearSections] = useState(() => createNearnessWatch(NEAR_SECTION_PX));

  const propsOfSpan = (first: ListBlock<Message>, last: ListBlock<Message>) => {
    const end = last.start + last.items.length;
    return {
      backlog,
      place: first.start,
      guessedHeight: (end - first.start) * GUESSED_MESSAGE_HEIGHT,
      isNeeded:
        end > messages.length - MESSAGES_IN_A_BLOCK || (targetIndex >= first.start && targetIndex < end),
    };
  };
  const drawBlock = (block: ListBlock<Message>) => (
    <LazyBlock
      key={block.id}
      block={block}
      drawItem={drawRow}
      nearness={nearBlocks}
      {...propsOfSpan(block, block)}
    />
  );

  return (
    <div>
      {sections.map((section) => (
        <LazyBlock
          key={section.id}
          block={section}
          drawItem={drawBlock}
          nearness={nearSections}
          {...propsOfSpan(section.items[0]!, section.items.at(-1)!)}
        />
      ))}
    </div>
  );
}

function useBlocks<Item extends { id: string }>(items: readonly Item[], size: number): ListBlock<Item>[] {
  const [cut, setCut] = useState(() => ({ items, blocks: listBlocksOf(items, size, []) }));
  if (cut.items === items) return cut.blocks;
  const blocks = listBlocksOf(items, size, cut.blocks);
  setCut({ items, blocks });
  return blocks;
}
