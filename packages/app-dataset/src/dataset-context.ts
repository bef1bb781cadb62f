import { createVisitContext, useVisit, type Visit } from '@velmora/app-shared/table-view/visit-context';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';

export const DatasetContext = createVisitContext<DatasetStores>();

export const useDataset = (): Visit<DatasetStores> => useVisit(DatasetContext);
