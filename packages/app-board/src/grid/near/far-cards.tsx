import { previewBlocksOf, type PreviewBlock } from '@velmora/core/board/preview/preview-blocks';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import { MASONRY_ROW_PX, spanFor } from '@velmora/core/board/cards/masonry-spans';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { memo, type CSSProperties } from 'react';

interface FarWordsProps {
  cards: readonly DrawnCard[];
  drawsBodies: boolean;
}

interface FarCardsProps extends FarWordsProps {
  /** In px, from the top of the list. */
  top: number;
  bottom: number;
  isPacked: boolean;
}

/**
 * Room for cards that are far from the window. It holds their words, each card's on a line about where it stands. The
 * browser lays them out only when the Find Bar has found one, and then scrolls to it.
 */
export function FarCards({ top, bottom, isPacked, ...words }: FarCardsProps) {
  const height = bottom - top;
  const style: CSSProperties = {
    height,
    lineHeight: `${height / words.cards.length}px`,
    ...(isPacked && { gridRow: `${top / MASONRY_ROW_PX + 1} / span ${spanFor(height)}` }),
  };
  return (
    <div
      ref={hideUntilFound}
      data-far={words.cards.length}
      style={style}
      // The browser must not hold the view still by a box that cards are about to replace.
      className="col-span-full w-0 shrink-0 overflow-clip whitespace-pre text-transparent [overflow-anchor:none]"
    >
      <FarWords {...words} />
    </div>
  );
}

const FarWords = memo(
  function FarWords({ cards, drawsBodies }: FarWordsProps) {
    return cards.map((card) => wordsOf(card, drawsBodies)).join('\n');
  },
  (one, other) => one.drawsBodies === other.drawsBodies && isSameList(one.cards, other.cards),
);

/** React knows `hidden` only as on or off. */
function hideUntilFound(box: HTMLElement | null): void {
  box?.setAttribute('hidden', 'until-found');
}

export const isSameList = <Item,>(one: readonly Item[], other: readonly Item[]): boolean =>
  one.length === other.length && one.every((item, place) => item === other[place]);

/** Reading a body takes long, and cards go far away and come back often. */
const bodyWords = new WeakMap<CustomDataRow, string>();

function wordsOf({ title, row }: DrawnCard, drawsBody: boolean): string {
  if (!drawsBody || !row.shows_body) return onOneLine(title);
  let words = bodyWords.get(row);
  if (words === undefined) {
    words = onOneLine(wordsOfBlocks(previewBlocksOf(row.content ?? null, [])).join(' '));
    bodyWords.set(row, words);
  }
  return `${onOneLine(title)} ${words}`;
}

const onOneLine = (text: string) => text.replaceAll('\n', ' ');

const wordsOfBlocks = (blocks: readonly PreviewBlock[]): string[] =>
  blocks.flatMap((block) => {
    if ('text' in block) return [block.text];
    if ('children' in block) return wordsOfBlocks(block.children);
    if ('label' in block) return [block.label];
    return 'name' in block ? [block.name] : [];
  });
