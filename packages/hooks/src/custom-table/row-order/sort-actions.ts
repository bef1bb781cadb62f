import { groupingOf, type RowGroupingSetting } from '@velmora/core/custom-table/row-grouping/row-grouping';
import type { SortDirection, SortLine } from '@velmora/core/custom-table/row-order/sort-line';
import {
  clearSortLines,
  isSameSorting,
  moveSortLine,
  pressColumnLine,
  setSortDirection,
  sortLinesOf,
} from '@velmora/core/custom-table/row-order/sort-lines';
import type { SortSettings } from './sort-setting-store';

type Offers = readonly { key: string }[];

export interface SortActionsParts {
  sortSetting: Pick<SortSettings, 'held' | 'keep'>;
  /** The fields by which the shown view can currently be sorted. */
  offers(): Offers;
  groupOffers?(): Offers;
  /** Reads the rows again. */
  reload(): unknown;
}

export interface SortActions {
  lines(): SortLine[];
  setDirection(key: string, direction: SortDirection | null): void;
  /** Handles the sort button of a column. */
  press(key: string): void;
  move(from: number, to: number): void;
  clear(): void;

  grouping(): RowGroupingSetting;
  setGrouping(grouping: RowGroupingSetting): void;
  /** Changes the grouping without reading all rows again, for example when a group is collapsed. */
  keepGrouping(grouping: RowGroupingSetting): void;
}

/** The actions that change the order and the groups of the rows. */
export function createSortActions({
  sortSetting,
  offers,
  groupOffers = () => [],
  reload,
}: SortActionsParts): SortActions {
  const lines = () => sortLinesOf(sortSetting.held()?.lines, offers());

  const setLines = (next: readonly SortLine[]) => {
    sortSetting.keep({ lines: next });
    void reload();
  };
  const change = (changed: (held: readonly SortLine[]) => readonly SortLine[]) => {
    const held = lines();
    const next = changed(held);
    if (!isSameSorting(held, next)) setLines(next);
  };

  const keepGrouping = (grouping: RowGroupingSetting) => sortSetting.keep({ grouping });

  return {
    lines,
    setDirection: (key, direction) => change((held) => setSortDirection(held, key, direction)),
    press: (key) => change((held) => pressColumnLine(held, key)),
    move: (from, to) => change((held) => moveSortLine(held, from, to)),
    clear: () => setLines(clearSortLines(lines())),

    grouping: () => groupingOf(sortSetting.held()?.grouping, groupOffers()),
    setGrouping(grouping) {
      keepGrouping(grouping);
      void reload();
    },
    keepGrouping,
  };
}
