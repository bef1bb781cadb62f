import { readColumnStatistics } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import type { RowFilterWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import type { ColumnFigures } from '@velmora/core/dataset/statistics/column-figures';
import type { ReadFigures } from '@velmora/core/dataset/statistics/statistic-line';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { createOneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface ColumnStatisticsParts {
  http: HttpClient;
  viewId(): string | null;
  rowState(): RowState;
  filter(): RowFilterWire | null;
  /** Whether a visible column has a statistic that this version of the program knows. */
  holdsAPick(): boolean;
}

/** Applies the figures of a response, or null if the read has failed. */
export type SettleFigures = (figures: ColumnFigures | null) => void;

export interface ColumnStatisticsReads {
  store: StoreApi<ReadFigures>;
  /** Must be called when a request is sent whose response contains the figures. */
  begin(): SettleFigures;
  /** Reads only the figures. */
  refresh(): void;
}

/** The figures under the columns of the shown view. */
export function createColumnStatistics(parts: ColumnStatisticsParts): ColumnStatisticsReads {
  const store = createStore<ReadFigures>(() => ({ figures: {}, figuresViewId: null, failed: false }));
  const reads = createLatestGate();

  const begin = (): SettleFigures => {
    const isNewest = reads.begin();
    const figuresViewId = parts.viewId();
    return (figures) => {
      if (!isNewest()) return;
      const held = store.getState().figures;
      if (figures === null) store.setState({ failed: true });
      else store.setState({ figures: withHeldFigures(held, figures), figuresViewId, failed: false });
    };
  };

  const refreshes = createOneReadAtATime(async () => {
    const viewId = parts.viewId();
    if (viewId === null) return;
    const settle = begin();
    // Cleared, because otherwise an old figure would be shown for a moment when the same statistic is selected later.
    if (!parts.holdsAPick()) return settle({});
    const asked = { view: parts.rowState(), filter: parts.filter() };
    settle(await readColumnStatistics(parts.http, viewId, asked).catch(() => null));
  });

  return { store, begin, refresh: refreshes.ask };
}

/** Figures that have not changed keep their object, so that their cells are not drawn again. */
function withHeldFigures(held: ColumnFigures, next: ColumnFigures): ColumnFigures {
  if (holdsSameData(held, next)) return held;
  return Object.fromEntries(
    Object.entries(next).map(([token, figure]) => {
      const before = held[token];
      return [token, before && holdsSameData(before, figure) ? before : figure];
    }),
  );
}
