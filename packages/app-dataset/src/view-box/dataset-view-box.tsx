import { ViewBox } from '@velmora/app-shared/table-view/view-box/view-box';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { putViewInList } from '@velmora/hooks/table-view/view-list';
import { useStore } from 'zustand';

export interface DatasetViewBoxProps {
  stores: DatasetStores;
  view: DatasetView;
  /** The view's Source Table. */
  table: CustomTable;
  openTab: string | null;
  onClose: () => void;
}

/** The settings of a view of the page. */
export function DatasetViewBox({ stores, ...props }: DatasetViewBoxProps) {
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  return (
    <ViewBox<'dataset'>
      {...props}
      kind="dataset"
      importsFinished={importsFinished}
      onSaved={(...saved) => void afterDatasetViewSaved(stores, ...saved)}
      onDeleted={(deleted) => afterDatasetViewDeleted(stores, deleted)}
      onPublished={(published) => putViewInList(stores.queryClient, 'dataset', published)}
    />
  );
}
