import { rowCountWords } from '@velmora/core/dataset/grid-words';
import type { BulkProgress } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { BAR_CLASS } from './bar-look';
import { BulkProgressLine } from './bulk-progress-line';
import { DatasetSortMenu } from './dataset-sort-menu';
import { RowSearchBox } from './row-search-box';

export interface GridBarProps {
  /** The view's name. */
  name: string;
  offline: boolean;
}

export function GridBar({ name, offline, progress }: GridBarProps & { progress: BulkProgress | null }) {
  const { stores } = useDataset();
  const rowCount = useStore(stores.rows.store, (state) => state.rowCount);
  return (
    <header data-test="grid-bar" className={BAR_CLASS}>
      <h1 className="min-w-0 flex-1 truncate text-base font-semibold">{name}</h1>
      {rowCount !== null && (
        <span data-test="row-count" className="shrink-0 text-xs text-muted">
          {rowCountWords(rowCount)}
        </span>
      )}
      <BulkProgressLine progress={progress} />
      <RowSearchBox offline={offline} />
      <DatasetSortMenu disabled={offline} />
    </header>
  );
}
