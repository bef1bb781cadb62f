import { benchLongList } from './kit/bench-long-list';
import type { Figure } from './kit/figure';

/** Compares a grid of the 資料集 with many rows to one with few. */
export default function benchDataset(): Promise<Figure[]> {
  return benchLongList({
    folder: 'dataset',
    things: 'rows',
    few: 100,
    many: 10_000,
    acts: [
      { act: 'scroll', name: 'a frame while scrolling', times: 60, most: 1.5 },
      { act: 'openCell', name: 'opening a cell', times: 10, most: 2 },
      { act: 'type', name: 'a keystroke in a cell', times: 30, most: 2 },
      { act: 'tick', name: 'a tick', times: 20, most: 2 },
      { act: 'dragEdge', name: "a frame of a column edge's drag", times: 20, most: 2 },
    ],
    addBatchMost: 1.5,
    nodesMost: 1.5,
  });
}
