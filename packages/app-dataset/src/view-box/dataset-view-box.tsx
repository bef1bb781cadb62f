import { ViewBox, type ViewBoxExtension } from '@velmora/app-shared/table-view/view-box/view-box';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { putViewInList } from '@velmora/hooks/table-view/view-list';
import { withSectionAfter } from '@velmora/hooks/table-view/settings-box/box-section';
import { useStore } from 'zustand';
import { columnListSection } from './column-list-section';

const DATASET_VIEW_BOX: ViewBoxExtension<'dataset'> = {
  extend: (standard, parts) => withSectionAfter(standard, columnListSection(parts)),
};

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
      extension={DATASET_VIEW_BOX}
      importsFinished={importsFinished}
      onSaved={(...saved) => void afterDatasetViewSaved(stores, ...saved)}
      onDeleted={(deleted) => afterDatasetViewDeleted(stores, deleted)}
      onPublished={(published) => putViewInList(stores.queryClient, 'dataset', published)}
    />
  );
}
