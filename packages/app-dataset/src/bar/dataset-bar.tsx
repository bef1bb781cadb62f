import { rowCountWords } from '@velmora/core/dataset/grid-words';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

export function DatasetBar({ name }: { name: string; offline: boolean }) {
  const { stores } = useDataset();
  const rowCount = useStore(stores.rows.store, (state) => state.rowCount);
  return (
    <header
      data-test="grid-bar"
      className="flex h-12 shrink-0 items-center gap-2 border-b border-line pr-4 pl-4"
    >
      <h1 className="min-w-0 truncate text-base font-semibold">{name}</h1>
      {rowCount !== null && <span className="shrink-0 text-xs text-muted">{rowCountWords(rowCount)}</span>}
    </header>
  );
}
