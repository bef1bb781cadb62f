/*
 * Gives the shared long-list benchmark its settings for cards: 100 against 2,000, which acts to
 * repeat and how often. It adds one check of its own, which runs on both pages.
 */
import { benchLongList } from './kit/bench-long-list';
import type { BoardPage } from './kit/board/board-page';
import type { Figure } from './kit/figure';

declare const listPage: BoardPage;

/** Compares a 看板 with many cards to one with few. */
export default function benchBoard(): Promise<Figure[]> {
  return benchLongList({
    folder: 'board',
    things: 'cards',
    few: 100,
    many: 2000,
    acts: [
      { act: 'scroll', name: 'a frame while scrolling', times: 60, most: 2 },
      { act: 'save', name: 'a save of one card', times: 10, most: 2.5 },
      { act: 'dragSidebar', name: "a frame of the sidebar's drag", times: 20, most: 2.5 },
    ],
    addBatchMost: 2,
    async last(few, many) {
      const jumps = [
        await few.evaluate(() => listPage.measureJump()),
        await many.evaluate(() => listPage.measureJump()),
      ];
      const name = 'how far a visible card moves when a batch is added';
      // The worse of the two pages counts, so jumps of 0 and 12 px give 12.
      return [{ name, value: Math.max(...jumps), unit: 'px', most: 0 }];
    },
  });
}
