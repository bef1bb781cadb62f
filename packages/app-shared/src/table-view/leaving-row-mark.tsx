import { leavingRowWords } from '@velmora/core/custom-data/rows-list/leaving-row-words';
import type { RowBatchesState } from '@velmora/hooks/custom-data/rows-list/row-batches';
import type { ShownList } from '@velmora/hooks/custom-data/rows-list/shown-list';
import { Pill } from '@velmora/ui/status/pill';
import { createContext, useContext } from 'react';
import { useStore, type StoreApi } from 'zustand';

export interface ListedRows {
  rows: Pick<
    StoreApi<Pick<RowBatchesState, 'leaving'> & { isGrouped: boolean }>,
    'getState' | 'getInitialState' | 'subscribe'
  >;
  shownList: Pick<ShownList, 'store'>;
}

/** The rows on the page. Without it, no row has a mark. */
export const ListedRowsContext = createContext<ListedRows | null>(null);

interface LeavingRowMarkProps {
  rowId: string;
  className: string;
}

/** Tells why a row will leave its place. A press goes through the mark, to what is below it. */
export function LeavingRowMark(props: LeavingRowMarkProps) {
  const listed = useContext(ListedRowsContext);
  return listed && <Mark {...props} {...listed} />;
}

function Mark({ rowId, className, rows, shownList }: LeavingRowMarkProps & ListedRows) {
  const hasLeft = useStore(rows, ({ leaving }) => leaving.get(rowId));
  const isGrouped = useStore(rows, (state) => state.isGrouped);
  const isNarrowed = useStore(shownList.store, (state) => state.isNarrowed);
  return (
    hasLeft !== undefined && (
      <Pill data-test="leaving-row-mark" tone="amber" className={`pointer-events-none absolute ${className}`}>
        {leavingRowWords({ hasLeft, isGrouped, isNarrowed })}
      </Pill>
    )
  );
}
