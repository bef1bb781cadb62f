import { previewBlocksOf, type PreviewBlock } from '@velmora/core/board/preview/preview-blocks';
import type { DrawnCard } from '@velmora/core/board/cards/drawn-cards';

/** What the Find Bar finds of a card that is far from the window. */
export function farWordsOf({ title, row }: Pick<DrawnCard, 'title' | 'row'>, drawsBody: boolean): string {
  const blocks = drawsBody ? previewBlocksOf(row.content ?? null, []) : [];
  return [title, ...wordsOf(blocks)].join(' ');
}

const wordsOf = (blocks: readonly PreviewBlock[]): string[] =>
  blocks.flatMap((block) => {
    if ('text' in block) return [block.text];
    if ('children' in block) return wordsOf(block.children);
    if ('label' in block) return [block.label];
    return 'name' in block ? [block.name] : [];
  });
