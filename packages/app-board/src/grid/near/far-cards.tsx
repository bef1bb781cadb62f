import { previewBlocksOf, type PreviewBlock } from '@velmora/core/board/preview/preview-blocks';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';
import { MASONRY_ROW_PX, spanFor } from '@velmora/core/board/cards/masonry-spans';
import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { memo, useEffectEvent, useLayoutEffect, useRef, type CSSProperties } from 'react';

interface FarWordsProps {
  cards: readonly DrawnCard[];
  drawsBodies: boolean;
}

interface FarCardsProps extends FarWordsProps {
  /** In pixels from the top of the list. */
  top: number;
  bottom: number;
  tops: readonly number[];
  isPacked: boolean;
}

/**
 * Reserves the space of cards that are far from the window. It contains their text, which the browser lays out only
 * when the Find Bar has found some of it. The browser then scrolls there, so each card's text is first moved to the
 * position of the card.
 */
export function FarCards({ top, bottom, tops, isPacked, ...words }: FarCardsProps) {
  const box = useRef<HTMLDivElement>(null);
  const placeWords = useEffectEvent(() => {
    for (const [at, line] of [...box.current!.children].entries()) {
      (line as HTMLElement).style.top = `${tops[at]! - top}px`;
    }
  });
  useLayoutEffect(() => {
    const current = box.current!;
    // React only supports `hidden` as a boolean.
    current.setAttribute('hidden', 'until-found');
    const place = () => placeWords();
    current.addEventListener('beforematch', place);
    return () => current.removeEventListener('beforematch', place);
  }, []);
  const height = bottom - top;
  const style: CSSProperties = {
    height,
    ...(isPacked && { gridRow: `${top / MASONRY_ROW_PX + 1} / span ${spanFor(height)}` }),
  };
  return (
    <div
      ref={box}
      data-far={words.cards.length}
      style={style}
      // The browser must not anchor the scroll position to an element that is about to be replaced by cards.
      className="relative col-span-full shrink-0 overflow-clip text-transparent [overflow-anchor:none]"
    >
      <FarWords {...words} />
    </div>
  );
}

const FarWords = memo(
  function FarWords({ cards, drawsBodies }: FarWordsProps) {
    return cards.map((card) => (
      // However long the text is, it stays at the position of its card.
      <p key={card.key} className="absolute inset-x-0 leading-[1px]">
        {wordsOf(card, drawsBodies)}
      </p>
    ));
  },
  (one, other) => one.drawsBodies === other.drawsBodies && isSameList(one.cards, other.cards),
);

export const isSameList = <Item,>(one: readonly Item[], other: readonly Item[]): boolean =>
  one.length === other.length && one.every((item, place) => item === other[place]);

/** Reading the text of a body is slow, and cards often leave the view and return. */
const bodyWords = new WeakMap<CustomDataRow, string>();

function wordsOf({ title, row }: DrawnCard, drawsBody: boolean): string {
  if (!drawsBody || !row.shows_body) return title;
  let words = bodyWords.get(row);
  if (words === undefined) {
    words = wordsOfBlocks(previewBlocksOf(row.content ?? null, () => null)).join(' ');
    bodyWords.set(row, words);
  }
  return `${title} ${words}`;
}

const wordsOfBlocks = (blocks: readonly PreviewBlock[]): string[] =>
  blocks.flatMap((block) => {
    if ('text' in block) return [block.text];
    if ('children' in block) return wordsOfBlocks(block.children);
    if ('label' in block) return [block.label];
    return 'name' in block ? [block.name] : [];
  });
